import type { UserInfo } from '@brondal/shared/records/tree-info.ts'
import { queryClientInfo } from '../../protocol/commands.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseFloatValue, parseTreeNumber } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'
import { getUserInfo } from './side-panel.ts'

/** Asks the server first. */
export async function getDetailedUserInfo(session: Session, clientTreeId: string): Promise<UserInfo | null> {
  const { model, service } = session
  const clientId = parseTreeNumber(clientTreeId, 'u-')
  const known = getUserInfo(session, clientTreeId)
  const { client } = model
  if (!known || clientId === undefined || !client) return known
  const nothing = (): NotifyRow => ({})
  const [details, ping] = await Promise.all([
    queryClientInfo(client, clientId).catch(nothing),
    queryPing(session, clientId).catch(nothing),
  ])
  // Whoever has left meanwhile must not come back into the model.
  if (model.client !== client || !model.clientMap.has(clientId)) return known
  service.captureClientProperties({ ...details, ...ping, clid: String(clientId) })
  const info = getUserInfo(session, clientTreeId)
  return info && { ...info, channelGroup: details.client_channel_group_name || info.channelGroup }
}

/** Measured for this question. Servers are slow to tell it, and some never do. */
async function queryPing({ service }: Session, clientId: number): Promise<NotifyRow> {
  const rows = await service.execCommandCollectingNotifies(
    `getconnectioninfo clid=${clientId}`,
    ['notifyconnectioninfo'],
    2_000,
  )
  const itsRows = rows.filter(({ clid }) => clid === undefined || clid === String(clientId))
  const { connection_ping }: NotifyRow = Object.assign({}, ...itsRows)
  const ping = parseFloatValue(connection_ping, -1)
  // Always in milliseconds. Below 1 it would count as a part of a second later.
  return ping < 0 ? {} : { connection_ping: String(Math.round(ping)) }
}
