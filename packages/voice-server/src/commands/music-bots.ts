import { Refusal } from '../errors.ts'
import { addBot, removeBot } from '../music/bots.ts'
import { mustHaveOver } from '../music/powers.ts'
import { mustHaveAccess } from '../world/joining.ts'
import { logEvent } from '../world/log.ts'
import { mustHave } from '../world/permissions.ts'
import { channelNamed, wholeNumber } from '../world/values.ts'
import type { MusicBot } from '../world/world.ts'
import type { Ask, Commands } from './command.ts'

/** What people do with a player, by the numbers that clients know. `units` are milliseconds. */
const ACTIONS: Record<string, (player: MusicBot['player'], units: () => number) => void> = {
  0: (player) => player.stop(),
  1: (player) => player.play(),
  2: (player) => player.pause(),
  3: (player) => player.skip(1),
  4: (player) => player.skip(-1),
  5: (player, units) => player.seekBy(units()),
  6: (player, units) => player.seekBy(-units()),
}

export const musicBots: Commands = {
  musicbotcreate: (ask) => {
    const { world, client, row } = ask
    const channel = channelNamed(ask, row.cid)
    mustHaveAccess(world, client, channel, row.cpw ?? '')
    mustHave(world, client, 'b_client_music_create_permanent', channel)
    const bot = addBot(world, channel, client)
    logEvent(ask, 'client', 'music bot created', labelOf(bot))
  },

  musicbotdelete: (ask) => {
    const bot = botNamed(ask)
    mustHaveOver(ask.world, ask.client, bot.playlist, 'i_client_music_delete_power')
    removeBot(ask.world, bot, ask.client)
    logEvent(ask, 'client', 'music bot deleted', labelOf(bot))
  },

  /** Whoever follows a bot hears at once of what it plays. */
  musicbotsetsubscription: (ask) => void ask.client.follows.add(botNamed(ask).client),

  musicbotplayerinfo: (ask) => ask.reply(botNamed(ask).player.row(), 'notifymusicplayerinfo'),

  musicbotplayeraction: (ask) => {
    const { world, client, row } = ask
    const { playlist, player } = botNamed(ask)
    const act = Object.hasOwn(ACTIONS, row.action ?? '') ? ACTIONS[row.action!] : undefined
    if (!act) throw new Refusal('invalidParameter', { extra: 'action' })
    mustHaveOver(world, client, playlist, 'i_client_music_play_power')
    act(player, () => wholeNumber(row.units))
  },
}

function botNamed({ world, client, row }: Ask): MusicBot {
  const bot = world.musicBots.get(Number(row.bot_id))
  if (!bot || client.hidden.has(bot.client.channel)) throw new Refusal('noSuchBot')
  return bot
}

const labelOf = ({ client }: MusicBot) => ({
  bot: client.properties.client_nickname!,
  channel: client.channel.properties.channel_name!,
})
