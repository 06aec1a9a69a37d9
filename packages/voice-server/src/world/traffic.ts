import type { RowOut } from '@brondal/voice-link/command-text.ts'
import type { Client, Traffic, World } from './world.ts'

const STREAMS = ['speech', 'keepalive', 'control'] as const
const SECONDS_KEPT = 60

/** Notes every client's traffic once a second, since people want to see bandwidths. Returns how to stop. */
export function measureTraffic(world: World): () => void {
  const timer = setInterval(() => {
    for (const { link, measurements, fileTraffic } of world.clients.values()) {
      if (!link) continue
      const { traffic, pingMs } = link
      measurements.push({ traffic: structuredClone(traffic), files: { ...fileTraffic }, pingMs })
      measurements.splice(0, measurements.length - SECONDS_KEPT)
    }
  }, 1000)
  return () => clearInterval(timer)
}

/** Traffic by stream as the client sees it: what the server has sent is what the client has received. */
export function trafficRow(client: Client): RowOut {
  const { link, measurements } = client
  const [first, previous, last] = [measurements[0], measurements.at(-2), measurements.at(-1)]
  const row: RowOut = {
    connection_filetransfer_bandwidth_received:
      (last?.files.downloaded ?? 0) - (previous?.files.downloaded ?? 0),
    connection_filetransfer_bandwidth_sent: (last?.files.uploaded ?? 0) - (previous?.files.uploaded ?? 0),
  }
  for (const stream of STREAMS) {
    for (const [seen, meant] of [
      ['received', 'sent'],
      ['sent', 'received'],
    ] as const) {
      const total = (traffic: Traffic | undefined) => traffic?.[meant][stream].bytes ?? 0
      row[`connection_packets_${seen}_${stream}`] = link?.traffic[meant][stream].packets ?? 0
      row[`connection_bytes_${seen}_${stream}`] = total(link?.traffic)
      row[`connection_bandwidth_${seen}_last_second_${stream}`] =
        total(last?.traffic) - total(previous?.traffic)
      row[`connection_bandwidth_${seen}_last_minute_${stream}`] = Math.round(
        (total(last?.traffic) - total(first?.traffic)) / Math.max(1, measurements.length - 1),
      )
    }
  }
  return row
}

/** By how much the ping of the last minute strays from its mean. */
export function pingDeviation({ measurements }: Client): number {
  const pings = measurements.map(({ pingMs }) => pingMs)
  const mean = (values: number[]) =>
    values.reduce((sum, value) => sum + value, 0) / Math.max(1, values.length)
  const usual = mean(pings)
  return mean(pings.map((ping) => Math.abs(ping - usual)))
}

/** The sum over everyone on the server, as the server sees it. */
export function totalTrafficRow(world: World): RowOut {
  const row: Record<string, number> = {
    connection_filetransfer_bytes_received_total: world.fileTraffic.uploaded,
    connection_filetransfer_bytes_sent_total: world.fileTraffic.downloaded,
  }
  for (const client of world.clients.values()) {
    for (const [key, value] of Object.entries(trafficRow(client))) {
      const total = key.replace(/_(speech|keepalive|control)$/, '_total')
      const seen = total.includes('received')
        ? total.replace('received', 'sent')
        : total.replace('sent', 'received')
      row[seen] = (row[seen] ?? 0) + Number(value)
    }
  }
  return row
}
