import { Refusal } from '../errors.ts'
import { botOf } from '../music/bots.ts'
import { defaultChannel } from '../world/channels.ts'
import { Reason } from '../world/client-rows.ts'
import { moveClient, removeClient } from '../world/clients.ts'
import { isBot } from '../world/head-count.ts'
import { mustBeAbleToJoin, mustBeFreeToGo } from '../world/joining.ts'
import { logEvent } from '../world/log.ts'
import { mustBeAbleToWrite } from '../world/markup.ts'
import { invokedBy, tell } from '../world/notify.ts'
import { mustReachClient } from '../world/permissions.ts'
import { keepUntilHeard, mustKeepUp } from '../world/unheard.ts'
import { channelNamed, clientNamed, shortText } from '../world/values.ts'
import type { Client } from '../world/world.ts'
import type { Commands } from './command.ts'

export const movesAndKicks: Commands = {
  clientmove: (ask) => {
    const { world, client, row } = ask
    const channel = channelNamed(ask, row.cid)
    const moved = row.clid === '0' ? client : clientNamed(world, row)
    if (moved === client) mustBeFreeToGo(world, client)
    else mustReachClient(world, client, moved, 'i_client_move_power', moved.channel)
    mustBeAbleToJoin(world, client, channel, row.cpw ?? '')
    const cause = moved === client ? { reason: Reason.userAction } : { reason: Reason.moved, invoker: client }
    moveClient(world, moved, channel, cause)
  },

  clientkick: ({ world, client, row }) => {
    const target = clientNamed(world, row)
    const message = shortText(row.reasonmsg, 255)
    if (row.reasonid === String(Reason.channelKick)) {
      mustReachClient(world, client, target, 'i_client_kick_from_channel_power', target.channel)
      const refuge = defaultChannel(world)
      if (target.channel === refuge) throw new Refusal('noModifications')
      logEvent({ world, client }, 'client', 'client kicked from channel', {
        client: target.properties.client_nickname!,
        channel: target.channel.properties.channel_name!,
        reason: message,
      })
      // Nobody there has asked for music.
      botOf(world, target)?.player.stop()
      moveClient(world, target, refuge, { reason: Reason.channelKick, invoker: client, message })
    } else if (row.reasonid === String(Reason.serverKick)) {
      mustReachClient(world, client, target, 'i_client_kick_from_server_power')
      if (isBot(target)) throw new Refusal('botStays')
      removeClient(world, target, { reason: Reason.serverKick, invoker: client, message })
    } else throw new Refusal('invalidParameter', { extra: 'reasonid' })
  },

  clientpoke: ({ world, client, row }) => {
    const target = clientNamed(world, row)
    mustReachClient(world, client, target, 'i_client_poke_power')
    mustKeepUp(client, target)
    const msg = shortText(row.msg, 1000)
    mustBeAbleToWrite(world, client, msg)
    const words = { msg, ...invokedBy(client) }
    const poke = (listener: Client) => tell([listener], 'notifyclientpoke', words)
    poke(target)
    keepUntilHeard(target, { sender: client, again: poke, text: msg || 'Poke' })
  },
}
