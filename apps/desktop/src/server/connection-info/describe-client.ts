import { joinHostPort } from '@brondal/shared/connect/host-port.ts'
import type { ClientConnectionInfo } from '@brondal/shared/connection-info/records.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseFloatValue, parseInteger } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'
import { parseClientPing } from '../info-panel/user-info.ts'
import { readStreams } from './streams.ts'

const BYTES_PER_MEBIBYTE = 1024 * 1024
const TELLING = [
  'connection_ping',
  'client_ping',
  'connection_connected_time',
  'connection_idle_time',
  'client_idle_time',
  'client_month_bytes_downloaded',
  'client_month_bytes_uploaded',
]

/** From the server's answer and from what it has told of the client before. Null when that is nothing. */
export function describeClientConnection(
  { model }: Session,
  clientId: number,
  answer: NotifyRow,
): ClientConnectionInfo | null {
  const client = model.clientMap.get(clientId)
  const known = model.clientProperties.get(clientId) ?? {}
  const row = { ...known, ...answer }
  if (!client || !TELLING.some((field) => row[field])) return null
  const read = (value: string | undefined) => Math.max(0, parseFloatValue(value, 0))
  return {
    clientId,
    nickname: client.nickname || `Client ${clientId}`,
    connectedTimeMs: read(row.connection_connected_time),
    idleTimeMs: read(row.connection_idle_time ?? row.client_idle_time),
    pingMs: Math.max(0, parseFloatValue(answer.connection_ping, parseClientPing(known) ?? 0)),
    pingDeviationMs: read(row.connection_ping_deviation),
    address: formatAddress(answer),
    ...readStreams(answer),
    filetransferBandwidthReceived: parseFloatValue(answer.connection_filetransfer_bandwidth_received, -1),
    filetransferBandwidthSent: parseFloatValue(answer.connection_filetransfer_bandwidth_sent, -1),
    monthBytesDownloaded: read(row.client_month_bytes_downloaded),
    monthBytesUploaded: read(row.client_month_bytes_uploaded),
    downloadQuota: parseQuota(model.serverProperties.virtualserver_download_quota),
    uploadQuota: parseQuota(model.serverProperties.virtualserver_upload_quota),
  }
}

/** Empty when the server does not reveal it. */
function formatAddress({ connection_client_ip, connection_client_port }: NotifyRow): string {
  const host = connection_client_ip?.trim()
  return host ? joinHostPort({ host, port: parseInteger(connection_client_port, 0) || undefined }) : ''
}

/** In bytes. Servers count quotas in MiB, and write -1 as an unsigned number as well. */
function parseQuota(value: string | undefined): number | 'unlimited' {
  const mebibytes = parseInteger(value, -1)
  return mebibytes < 0 || mebibytes >= 2 ** 63 ? 'unlimited' : mebibytes * BYTES_PER_MEBIBYTE
}
