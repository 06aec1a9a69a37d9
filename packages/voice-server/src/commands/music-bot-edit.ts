import { Refusal } from '../errors.ts'
import { mustHaveOver } from '../music/powers.ts'
import type { Properties } from '../records/properties.ts'
import { mustBeFreeNickname, readNickname } from '../world/nicknames.ts'
import { mustHave } from '../world/permissions.ts'
import { changeClient } from '../world/standing.ts'
import type { MusicBot } from '../world/world.ts'
import type { Ask } from './command.ts'

const flag = (text: string) => (text === '1' ? '1' : '0')

/** What people set of a music bot, the power over it that they need, and the right to be the same themselves. */
const SETTINGS: Record<string, { read(text: string): string; power: string; right?: string }> = {
  client_nickname: {
    read: readNickname,
    power: 'i_client_music_rename_power',
  },
  client_is_channel_commander: {
    read: flag,
    power: 'i_client_music_modify_power',
    right: 'b_client_use_channel_commander',
  },
  client_is_priority_speaker: {
    read: flag,
    power: 'i_client_music_modify_power',
    right: 'b_client_use_priority_speaker',
  },
  client_flag_notify_song_change: { read: flag, power: 'i_client_music_modify_power' },
  player_volume: { read: readVolume, power: 'i_client_music_play_power' },
}

export function editBot({ world, client: editor, row }: Ask, { client, playlist, player }: MusicBot): void {
  const changes: Properties = {}
  for (const [key, { read, power, right }] of Object.entries(SETTINGS)) {
    const value = row[key] === undefined ? undefined : read(row[key])
    if (value === undefined || value === client.properties[key]) continue
    mustHaveOver(world, editor, playlist, power)
    if (right && value === '1') mustHave(world, editor, right)
    changes[key] = value
  }
  const { player_volume, ...others } = changes
  if (others.client_nickname !== undefined) {
    mustBeFreeNickname(world, editor, client, others.client_nickname)
    client.person.nickname = others.client_nickname
  }
  changeClient(world, client, others)
  if (player_volume !== undefined) player.setVolume(Number(player_volume))
}

/** A factor: twice as loud is the most. */
function readVolume(text: string): string {
  if (!/^\d(\.\d{1,4})?$/.test(text)) throw new Refusal('invalidParameter', { extra: 'player_volume' })
  return Math.min(2, Number(text)).toFixed(2)
}
