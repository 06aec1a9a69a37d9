import { Refusal } from '../errors.ts'
import { invokedBy, tell } from '../notify.ts'
import { addBan, bannableAddress, banText } from '../world/bans.ts'
import { defaultChannel } from '../world/channels.ts'
import { Reason } from '../world/client-rows.ts'
import { moveClient, removeClient } from '../world/clients.ts'
import { mustBeAbleToJoin } from '../world/joining.ts'
import { mustHave, mustReach, mustReachClient } from '../world/permissions.ts'
import { channelNamed, clientNamed, shortText, wholeNumber } from '../world/values.ts'
import type { Commands } from './command.ts'

export const movesKicksBans: Commands = {
  clientmove: (ask) => {
    const { world, client, row } = ask
    const channel = channelNamed(ask, row.cid)
    const moved = row.clid === '0' ? client : clientNamed(world, row)
    if (moved !== client) mustReachClient(world, client, moved, 'i_client_move_power', moved.channel)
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
      moveClient(world, target, refuge, { reason: Reason.channelKick, invoker: client, message })
    } else if (row.reasonid === String(Reason.serverKick)) {
      mustReachClient(world, client, target, 'i_client_kick_from_server_power')
      removeClient(world, target, { reason: Reason.serverKick, invoker: client, message })
    } else throw new Refusal('invalidParameter', { extra: 'reasonid' })
  },

  banclient: ({ world, client, row, reply }) => {
    mustHave(world, client, 'b_client_ban_create')
    const uid = row.uid ? shortText(row.uid, 100) : clientNamed(world, row).person.uid
    const targets = [...world.clients.values()].filter(({ person }) => person.uid === uid)
    for (const target of targets) mustReachClient(world, client, target, 'i_client_ban_power')
    const seconds = wholeNumber(row.time ?? '0')
    // 0 seconds stand for ever, which only an unlimited right covers.
    mustReach(world, client, 'i_client_ban_max_bantime', seconds || -1)

    const reason = shortText(row.banreason, 255)
    const invokerName = client.properties.client_nickname!
    const ban = addBan(world, { uid, reason, invokerName, seconds })
    const address = targets.map((target) => bannableAddress(target.address)).find(Boolean)
    if (address) addBan(world, { address, reason, invokerName, seconds })
    reply({ banid: ban.id })
    for (const target of targets) {
      removeClient(world, target, { reason: Reason.ban, invoker: client, message: reason || banText(ban) })
    }
  },

  clientpoke: ({ world, client, row }) => {
    const target = clientNamed(world, row)
    mustReachClient(world, client, target, 'i_client_poke_power')
    tell([target], 'notifyclientpoke', { msg: shortText(row.msg, 1000), ...invokedBy(client) })
  },
}
