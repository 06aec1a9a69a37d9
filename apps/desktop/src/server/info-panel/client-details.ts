import type { UserInfo } from '@brondal/shared/info-panel/records.ts'
import { queryClientInfo } from '../../protocol/commands.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseFloatValue, parseTreeNumber } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'
import { getUserInfo } from './side-panel.ts'

/** Asks the server first. Whoever shows the client hears of each answer at once: some servers tell no ping. */
export async function getDetailedUserInfo(session: Session, clientTreeId: string): Promise<UserInfo | null> {
  const { model, service } = session
  const clientId = parseTreeNumber(clientTreeId, 'u-')
  const known = getUserInfo(session, clientTreeId)
  const { client } = model
  if (!known || clientId === undefined || !client) return known
  // Whoever has left meanwhile must not come back into the model.
  const isThere = () => model.client === client && model.clientMap.has(clientId)

  async function learn(question: Promise<NotifyRow>): Promise<NotifyRow> {
    const answer = await question.catch((): NotifyRow => ({}))
    if (isThere()) service.captureClientProperties({ ...answer, clid: String(clientId) })
    return answer
  }
  const [details] = await Promise.all([
    learn(queryClientInfo(client, clientId)),
    learn(queryConnection(session, clientId)),
  ])
  const info = isThere() ? getUserInfo(session, clientTreeId) : known
  return info && { ...info, channelGroup: details.client_channel_group_name || info.channelGroup }
}

/** Measured for this question. Servers are slow to tell it, and some never do. */
async function queryConnection({ service }: Session, clientId: number): Promise<NotifyRow> {
  const rows = await service.execCommandCollectingNotifies(
    'getconnectioninfo',
    { clid: clientId },
    { notifications: ['notifyconnectioninfo'], timeoutMs: 2_000 },
  )
  const itsRows = rows.filter(({ clid }) => clid === undefined || clid === String(clientId))
  const { connection_ping, connection_connected_time }: NotifyRow = Object.assign({}, ...itsRows)
  const ping = parseFloatValue(connection_ping, -1)
  const connectedMs = parseFloatValue(connection_connected_time, -1)
  return {
    // Always in milliseconds. Below 1 it would count as a part of a second later.
    ...(ping >= 0 && { connection_ping: String(Math.round(ping)) }),
    ...(connectedMs >= 0 && { connected_since: String(Math.floor((Date.now() - connectedMs) / 1_000)) }),
  }
}
