import type { ServerConnectionInfo } from '@brondal/shared/connection-info/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { parseFloatValue } from '../../protocol/values.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'
import { COUNTERS, parsePacketLoss } from './streams.ts'

const askedOf = keptForConnection((): { pending?: Promise<ServerConnectionInfo> } => ({}))

/** The connection to the server, and its traffic. Whoever asks while an answer is on its way gets the same one. */
export function getServerConnectionInfo(session: Session): Promise<ServerConnectionInfo> {
  const asked = askedOf(session)
  asked.pending ??= fetchServerConnectionInfo(session).finally(() => {
    asked.pending = undefined
  })
  return asked.pending
}

async function fetchServerConnectionInfo({ model, service }: Session): Promise<ServerConnectionInfo> {
  const [row = {}] = await service.execCommandCollectingNotifies(
    'serverrequestconnectioninfo',
    {},
    { notifications: ['notifyserverconnectioninfo'], timeoutMs: 5_000 },
  )
  const info = service.getServerInfo()
  if (!info) throw new Failure('connection.notConnected')
  const read = (field: string) => Math.max(0, parseFloatValue(row[field], 0))
  const counters = Object.entries(COUNTERS).map(([name, field]) => [name, read(`${field}_total`)])
  return {
    name: info.name,
    version: info.version,
    platform: info.platform || t('info.unknown'),
    license: info.license,
    uptime: info.onlineSince,
    address: info.serverNickname || info.address || model.connectedAddress,
    pingMs: read('connection_ping'),
    packetLossPercent: Math.max(0, parsePacketLoss(row.connection_packetloss_total)),
    ...(Object.fromEntries(counters) as Record<keyof typeof COUNTERS, number>),
    filetransferBandwidthReceived: read('connection_filetransfer_bandwidth_received'),
    filetransferBandwidthSent: read('connection_filetransfer_bandwidth_sent'),
    filetransferBytesReceived: read('connection_filetransfer_bytes_received_total'),
    filetransferBytesSent: read('connection_filetransfer_bytes_sent_total'),
  }
}
