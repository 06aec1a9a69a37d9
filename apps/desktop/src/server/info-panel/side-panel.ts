import type { ChannelInfo, UserInfo } from '@brondal/shared/info-panel/records.ts'
import { parseTreeBigInt, parseTreeNumber } from '../../protocol/values.ts'
import type { SessionModel } from '../../session/model/model.ts'
import type { Session } from '../../session/session.ts'
import { fetchChannelDescription, fetchChannelProperties } from './channel-details.ts'
import { describeChannel } from './channel-info.ts'
import { describeClient } from './user-info.ts'

/** From what the session holds; null for a node that is no channel, or none any more. */
export function getChannelInfo({ model }: Session, channelTreeId: string): ChannelInfo | null {
  const channel = findChannel(model, channelTreeId)
  if (!channel) return null
  const people = model.clientMap.values().filter(({ channelID }) => channelID === channel.id)
  return describeChannel(channel, [...people].length)
}

/** Asks the server first. */
export async function refreshChannelInfo(
  session: Session,
  channelTreeId: string,
): Promise<ChannelInfo | null> {
  const channel = findChannel(session.model, channelTreeId)
  if (!channel) return null
  await fetchChannelProperties(session, channel.id)
  await fetchChannelDescription(session, channel.id)
  return getChannelInfo(session, channelTreeId)
}

export function getUserInfo({ model, service }: Session, clientTreeId: string): UserInfo | null {
  const client = findClient(model, clientTreeId)
  return client ? describeClient(client, model, client.id === service.ownClientId()) : null
}

/** Sends the pages what they show, if it is this channel or somebody in it. */
export function broadcastSideInfoAfterChannelChange(session: Session, channelId: bigint): void {
  const { model, broadcast } = session
  const selected = model.selectedNodeId ?? ''
  const channelInfo = selected === `ch-${channelId}` ? getChannelInfo(session, selected) : null
  if (channelInfo) broadcast('connection.channelInfoChanged', channelInfo)
  const client = findClient(model, selected)
  if (client?.channelID === channelId) broadcastUserInfoIfSelected(session, client.id)
}

export function broadcastUserInfoIfSelected(session: Session, clientId: number): void {
  const selected = `u-${clientId}`
  const userInfo = session.model.selectedNodeId === selected ? getUserInfo(session, selected) : null
  if (userInfo) session.broadcast('connection.userInfoChanged', userInfo)
}

const findChannel = ({ channelMap }: SessionModel, treeId: string) =>
  channelMap.get(parseTreeBigInt(treeId, 'ch-') ?? 0n)
const findClient = ({ clientMap }: SessionModel, treeId: string) =>
  clientMap.get(parseTreeNumber(treeId, 'u-') ?? 0)
