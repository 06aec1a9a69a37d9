import { isLoopback } from '@brondal/serving/addresses.ts'
import { neighboursOf, networksOf } from '@brondal/serving/networks.ts'
import { ownText } from '@brondal/shared/own-text.ts'
import type { ServerReport, WeblistServer } from '@brondal/shared/server-list/records.ts'
import type { Community, ListedServer } from '../community.ts'
import { Refusal } from '../refusal.ts'

/** Servers report every 30 seconds, so one that misses three of them is gone. */
const SILENCE_MS = 90_000
const MOST_SERVERS = 10_000
const MOST_SERVERS_OF_AN_ADDRESS = 100

/** `here` is where people find those on this computer. */
export function listServers(community: Community, here: string): WeblistServer[] {
  const reached = livingServers(community).filter(({ is_local }) => !is_local || isLoopback(here))
  return reached.map(({ reportedAt, ...server }) => ({
    ...server,
    ip: isLoopback(server.ip) ? here : server.ip,
    age_seconds: Math.round((performance.now() - reportedAt) / 1000),
  }))
}

/** Where a server is follows from where its report came from: nobody lists a server of others. */
export function reportServer(community: Community, ip: string, report: ServerReport): void {
  const { servers } = community
  const key = `${ip} ${report.port}`
  if (!servers.has(key)) {
    const living = livingServers(community)
    const isCrowded = neighboursOf(networksOf(ip), living, (server) => networksOf(server.ip)).some(
      ({ neighbours, times }) => neighbours.length >= MOST_SERVERS_OF_AN_ADDRESS * times,
    )
    if (living.length >= MOST_SERVERS || isCrowded) throw new Refusal('serverList.full', undefined, 503)
  }
  servers.set(key, { ...report, name: ownText(report.name), ip, reportedAt: performance.now() })
}

export function removeServer({ servers }: Community, ip: string, port: number): void {
  servers.delete(`${ip} ${port}`)
}

function livingServers({ servers }: Community): ListedServer[] {
  const oldest = performance.now() - SILENCE_MS
  for (const [key, { reportedAt }] of servers) if (reportedAt < oldest) servers.delete(key)
  return [...servers.values()]
}
