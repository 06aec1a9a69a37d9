import { botOf } from '../music/bots.ts'
import type { Properties } from '../records/properties.ts'
import { mustBeAbleToWrite } from '../world/markup.ts'
import { mustBeFreeNickname, readNickname } from '../world/nicknames.ts'
import { mustHave } from '../world/permissions.ts'
import { changeClient } from '../world/standing.ts'
import { clientNamed, shortText, wholeText } from '../world/values.ts'
import type { Commands } from './command.ts'
import { editBot } from './music-bot-edit.ts'

const flag = (text: string) => (text === '1' ? '1' : '0')
const text = (mostCharacters: number) => (value: string) => shortText(value, mostCharacters)

/** What clients may say about themselves, and the permission that some of it needs. */
const OWN: Record<string, { read(text: string): string; permission?: string }> = {
  client_nickname: { read: readNickname },
  client_nickname_phonetic: { read: text(30) },
  client_version: { read: text(100) },
  client_platform: { read: text(30) },
  client_away: { read: flag },
  client_away_message: { read: text(255) },
  client_input_muted: { read: flag },
  client_output_muted: { read: flag },
  client_outputonly_muted: { read: flag },
  client_input_hardware: { read: flag },
  client_output_hardware: { read: flag },
  client_is_recording: { read: flag },
  client_is_channel_commander: { read: flag, permission: 'b_client_use_channel_commander' },
  client_is_priority_speaker: { read: flag, permission: 'b_client_use_priority_speaker' },
  client_talk_request: { read: flag, permission: 'b_client_request_talker' },
  client_talk_request_msg: { read: text(2000) },
  client_flag_avatar: { read: text(32) },
  client_badges: { read: text(1000) },
}

export const clientEdit: Commands = {
  clientupdate: ({ world, client, row }) => {
    const changes: Properties = {}
    for (const [key, { read, permission }] of Object.entries(OWN)) {
      if (row[key] === undefined) continue
      const value = read(row[key])
      if (value === client.properties[key]) continue
      if (permission && value === '1') mustHave(world, client, permission)
      changes[key] = value
    }
    const { client_nickname, client_flag_avatar, client_talk_request } = changes
    if (client_nickname !== undefined) {
      mustBeFreeNickname(world, client, client, client_nickname)
      client.person.nickname = client_nickname
    }
    if (client_flag_avatar !== undefined) client.person.avatar = client_flag_avatar
    if (client_talk_request === '0') changes.client_talk_request_msg = ''
    changeClient(world, client, changes)
  },

  clientedit: (ask) => {
    const { world, client, row } = ask
    const target = clientNamed(world, row)
    const bot = botOf(world, target)
    if (bot) editBot(ask, bot)
    const changes: Properties = {}
    if (row.client_description !== undefined) {
      mustHave(
        world,
        client,
        target === client ? 'b_client_modify_own_description' : 'b_client_modify_description',
      )
      changes.client_description = wholeText(200)(row.client_description, 'client_description')
      mustBeAbleToWrite(world, client, changes.client_description)
      target.person.description = changes.client_description
    }
    if (row.client_is_talker !== undefined) {
      mustHave(world, client, 'b_client_set_flag_talker', target.channel)
      changes.client_is_talker = flag(row.client_is_talker)
      Object.assign(changes, { client_talk_request: '0', client_talk_request_msg: '' })
    }
    changeClient(world, target, changes)
  },
}
