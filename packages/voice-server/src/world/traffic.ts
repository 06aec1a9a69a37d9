import type { RowOut } from '../notify.ts'
import type { Client, Traffic, World } from './world.ts'

const STREAMS = ['speech', 'keepalive', 'control'] as const
const SECONDS_KEPT = 60

/** Notes every client's traffic once a second, since people want to see bandwidths. Returns how to stop. */
export function measureTraffic(world: World): () => void {
  const timer = setInterval(() => {
    for (const client of world.clients.values()) {
      if (!client.link) continue
      client.trafficEachSecond.push(structuredClone(client.link.traffic))
      client.trafficEachSecond.splice(0, client.trafficEachSecond.length - SECONDS_KEPT)
    }
  }, 1000)
  return () => clearInterval(timer)
}

/** Traffic by stream as the client sees it: what the server has sent is what the client has received. */
export function trafficRow(client: Client): RowOut {
  const row: RowOut = {}
  for (const stream of STREAMS) {
    for (const [seen, meant] of [
      ['received', 'sent'],
      ['sent', 'received'],
    ] as const) {
      const total = (traffic: Traffic | undefined) => traffic?.[meant][stream].bytes ?? 0
      const now = client.link?.traffic
      const seconds = client.trafficEachSecond
      row[`connection_packets_${seen}_${stream}`] = now?.[meant][stream].packets ?? 0
      row[`connection_bytes_${seen}_${stream}`] = total(now)
      row[`connection_bandwidth_${seen}_last_second_${stream}`] =
        total(seconds.at(-1)) - total(seconds.at(-2))
      row[`connection_bandwidth_${seen}_last_minute_${stream}`] = Math.round(
        (total(seconds.at(-1)) - total(seconds[0])) / Math.max(1, seconds.length - 1),
      )
    }
  }
  return row
}

/** The sum over everyone on the server, as the server sees it. */
export function totalTrafficRow(world: World): RowOut {
  const row: Record<string, number> = {}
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
