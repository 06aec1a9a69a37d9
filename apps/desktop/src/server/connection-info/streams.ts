import type { ClientConnectionStreamStats } from '@brondal/shared/connection-info/records.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseFloatValue } from '../../protocol/values.ts'

type Counter = Exclude<keyof ClientConnectionStreamStats, `packetLoss${string}`>

const UNKNOWN = -1

/** How the server names what it counts, before the name of the stream. */
export const COUNTERS: Record<Counter, string> = {
  packetsReceived: 'connection_packets_received',
  packetsSent: 'connection_packets_sent',
  bytesReceived: 'connection_bytes_received',
  bytesSent: 'connection_bytes_sent',
  bandwidthReceivedLastSecond: 'connection_bandwidth_received_last_second',
  bandwidthSentLastSecond: 'connection_bandwidth_sent_last_second',
  bandwidthReceivedLastMinute: 'connection_bandwidth_received_last_minute',
  bandwidthSentLastMinute: 'connection_bandwidth_sent_last_minute',
}

/** The traffic of one person by kind, and all together. */
export const readStreams = (row: NotifyRow) => ({
  total: readStream(row, 'total', ['speech', 'keepalive', 'control']),
  speech: readStream(row, 'speech'),
  keepalive: readStream(row, 'keepalive'),
  control: readStream(row, 'control'),
})

function readStream(row: NotifyRow, stream: string, parts = [stream]): ClientConnectionStreamStats {
  const incoming = parsePacketLoss(row[`connection_server2client_packetloss_${stream}`])
  const outgoing = parsePacketLoss(row[`connection_client2server_packetloss_${stream}`])
  const isKnown = incoming !== UNKNOWN && outgoing !== UNKNOWN
  const counters = Object.entries(COUNTERS).map(([name, field]) => [
    name,
    sumOfKnown(parts.map((part) => row[`${field}_${part}`])),
  ])
  return {
    ...(Object.fromEntries(counters) as Record<Counter, number>),
    packetLossTotalPercent: isKnown ? (incoming + outgoing) / 2 : UNKNOWN,
    packetLossIncomingPercent: incoming,
    packetLossOutgoingPercent: outgoing,
  }
}

function sumOfKnown(values: (string | undefined)[]): number {
  const known = values.map((value) => parseFloatValue(value, UNKNOWN)).filter((value) => value >= 0)
  return known.length > 0 ? known.reduce((sum, value) => sum + value) : UNKNOWN
}

/** In percent. Servers tell a part of 1. */
export function parsePacketLoss(value: string | undefined): number {
  const loss = parseFloatValue(value, UNKNOWN)
  if (loss < 0) return UNKNOWN
  return loss <= 1 ? loss * 100 : loss
}
