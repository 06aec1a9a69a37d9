/*
 * Steers the player of a bot: play state, volume, position and current song. Each change is
 * awaited before the bot's info is read again, so the answer describes the bot after the command.
 * Seeking also reads the info beforehand, because it needs the present position.
 */
import type { BotInfo, BotPlayerAction } from '@brondal/shared/music-bots/records.ts'
import type { CommandValues } from '../../protocol/command.ts'
import type { Session } from '../../session/session.ts'
import { type Bot, getBotInfo, requireBot, requirePlaylistOf } from './bot-info.ts'

type Answer = Promise<BotInfo | null>

const ACTIONS: Record<BotPlayerAction['action'], number> = {
  stop: 0,
  play: 1,
  pause: 2,
  next: 3,
  previous: 4,
}
/**
 * These two are kept out of ACTIONS because they also need `units`, which only seekBot supplies.
 */
const FORWARD = 5
const BACK = 6

export async function controlBot(session: Session, botId: string, action: BotPlayerAction['action']): Answer {
  await act(session, requireBot(session, botId), ACTIONS[action])
  return refreshBotInfo(session, botId)
}

/** For everybody, in percent. */
export async function setBotVolume(session: Session, botId: string, volume: number): Answer {
  const { clientId } = requireBot(session, botId)
  // The server gets a factor with two decimals: 150 becomes 1.50, while 250 is first cut to 200
  // and becomes 2.00.
  const factor = Math.min(200, Math.max(0, volume)) / 100
  await send(session, 'clientedit', { clid: clientId, player_volume: factor.toFixed(2) })
  return refreshBotInfo(session, botId)
}

/** Servers take only the way from where the song is now. */
export async function seekBot(session: Session, botId: string, position: number): Answer {
  const known = await refreshBotInfo(session, botId)
  const bot = requireBot(session, botId)
  // From 60 to 90 gives 30, sent as FORWARD with 30 units; from 60 to 45 gives -15, sent as BACK
  // with 15. If no position is known, 0 is assumed.
  const distance = Math.round(position - (known?.replayIndex ?? 0))
  if (distance === 0) return known
  await act(session, bot, distance > 0 ? FORWARD : BACK, { units: Math.abs(distance) })
  return refreshBotInfo(session, botId)
}

export async function selectBotTrack(session: Session, botId: string, songId: number): Answer {
  const playlistId = requirePlaylistOf(session, botId)
  // The song must be current before play is sent. controlBot then provides the refreshed answer.
  await send(session, 'playlistsongsetcurrent', { playlist_id: playlistId, song_id: songId })
  return controlBot(session, botId, 'play')
}

export const refreshBotInfo = (session: Session, botId: string): Answer =>
  getBotInfo(session, botId, { mode: 'refresh' })

const act = (session: Session, { databaseId }: Bot, action: number, more?: CommandValues) =>
  send(session, 'musicbotplayeraction', { bot_id: databaseId, action, ...more })

const send = ({ service }: Session, name: string, values: CommandValues) =>
  service.requireConnectedClient().execCommand(name, values)
