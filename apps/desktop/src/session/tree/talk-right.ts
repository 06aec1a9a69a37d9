import { CLIENT_TYPE_MUSIC_BOT } from '../clients/types.ts'
import type { ChannelEntry, ClientEntry } from '../model.ts'

export function clientCanTalkInChannel(
  { type, isTalker, talkPower }: Pick<ClientEntry, 'type' | 'isTalker' | 'talkPower'>,
  channel?: ChannelEntry,
): boolean {
  return type === CLIENT_TYPE_MUSIC_BOT || isTalker || talkPower >= (channel?.neededTalkPower ?? 0)
}
