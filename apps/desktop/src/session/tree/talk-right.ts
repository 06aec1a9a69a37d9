import { ownClientId } from '../clients/own-client.ts'
import { CLIENT_TYPE_MUSIC_BOT } from '../clients/types.ts'
import type { ChannelEntry, ClientEntry, SessionModel } from '../model/model.ts'

export function clientCanTalkInChannel(
  { type, isTalker, talkPower }: Pick<ClientEntry, 'type' | 'isTalker' | 'talkPower'>,
  channel?: ChannelEntry,
): boolean {
  return type === CLIENT_TYPE_MUSIC_BOT || isTalker || talkPower >= (channel?.neededTalkPower ?? 0)
}

export function ownClientCanTalk(model: SessionModel): boolean {
  const own = model.clientMap.get(ownClientId(model))
  return !!own && clientCanTalkInChannel(own, model.channelMap.get(own.channelID))
}
