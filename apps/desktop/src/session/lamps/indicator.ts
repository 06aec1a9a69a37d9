import { ownClientId } from '../clients/own-client.ts'
import type { SessionModel } from '../model/model.ts'

/** People see who talks in their own channel, unless one of the two hears nothing. */
export function shouldShowTalkingIndicator(model: SessionModel, clientId: number): boolean {
  const { client, clientVisualState, clientMap, ownChannelId } = model
  const isDeafened = (id: number) => !!clientVisualState.get(id)?.outputMuted
  const ownId = ownClientId(model)
  if (!client || isDeafened(ownId)) return false
  if (clientId === ownId) return true
  return ownChannelId !== null && clientMap.get(clientId)?.channelID === ownChannelId && !isDeafened(clientId)
}
