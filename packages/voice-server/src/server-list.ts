import { isLoopback } from '@brondal/serving/addresses.ts'
import type { ServerReport } from '@brondal/shared/server-list/records.ts'
import { countPeople } from './world/head-count.ts'
import type { World } from './world/world.ts'

const REPORT_EVERY_MS = 30_000
/** Nobody waits longer for the list, least of all a server that closes. */
const ANSWER_WITHIN_MS = 2_000
const CREATES_CHANNELS = ['temporary', 'semi_permanent', 'permanent'].map(
  (kind) => `b_channel_create_${kind}`,
)

/** Nobody reaches a server of this computer from a list of others. */
export function canBeListed(host: string, communityUrl: string): boolean {
  return !isLoopback(host) || isLoopback(URL.parse(communityUrl)?.hostname ?? '')
}

/** Keeps the server in the public list for as long as its administrators want it there. Returns how to end that. */
export function reportToServerList(
  world: World,
  port: number,
  communityUrl: string,
  log: (text: string) => void,
): () => Promise<void> {
  let isListed = false
  let hasFailed = false
  let reporting = Promise.resolve()
  const report = async (isOpen: boolean) => {
    const isWanted = isOpen && world.properties.virtualserver_weblist_enabled === '1'
    if (!isWanted && !isListed) return
    try {
      const response = await fetch(`${communityUrl}/api/servers`, {
        method: isWanted ? 'POST' : 'DELETE',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify(isWanted ? reportOf(world, port) : { port }),
        signal: AbortSignal.timeout(ANSWER_WITHIN_MS),
      })
      if (!response.ok) throw new Error(`HTTP ${response.status}`)
      isListed = isWanted
      hasFailed = false
    } catch (error) {
      if (!hasFailed && isOpen) log(`[voice-server] not in the public list: ${error}`)
      hasFailed = true
    }
  }
  const next = (isOpen: boolean) => {
    reporting = reporting.then(() => report(isOpen))
    return reporting
  }
  next(true)
  const timer = setInterval(next, REPORT_EVERY_MS, true)
  return () => {
    clearInterval(timer)
    return next(false)
  }
}

function reportOf(world: World, port: number): ServerReport {
  const { virtualserver_name, virtualserver_maxclients, virtualserver_default_server_group } =
    world.properties
  const newcomers = world.serverGroups.get(Number(virtualserver_default_server_group))
  return {
    name: virtualserver_name!.trim().slice(0, 128) || 'Voice server',
    port,
    clients_online: countPeople(world.clients.values()),
    max_clients: Math.max(0, Math.floor(Number(virtualserver_maxclients))),
    has_password: world.passwordHash !== '',
    is_local: !world.isReachable,
    can_create_channels: CREATES_CHANNELS.some((name) => newcomers?.permissions.get(name)?.value === 1),
  }
}
