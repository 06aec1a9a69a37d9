import { DEFAULT_VOICE_PORT, splitHostPort } from '@brondal/shared/connect/host-port.ts'
import { getExplicitVoicePort } from './address/forms.ts'
import type { NativeClientOptions } from './client-options.ts'

const MOST_TARGETS = 3
const CONNECT_TIMEOUT_MS = 15_000
/** Whoever has a server in reserve does not let people wait long for the first one. */
const TIMEOUT_BEFORE_NEXT_MS = 5_000

export type ConnectTarget = { host: string; port: number }

/** Where to connect for an address as people type it, best first. */
export async function findConnectTargets(
  address: string,
  resolver: NativeClientOptions['resolver'],
): Promise<ConnectTarget[]> {
  if (!resolver || getExplicitVoicePort(address)) return [splitAddress(address)]
  // Without an answer the address may still be one that the system knows.
  const found = await resolver.resolve(address).catch(() => [])
  const addresses = found.length > 0 ? found.map(({ addr }) => addr) : [address]
  return addresses.slice(0, MOST_TARGETS).map(splitAddress)
}

/** Settles with the first target that can be reached, or fails as the last one does. */
export async function reachFirst<Reached>(
  targets: ConnectTarget[],
  signal: AbortSignal,
  reach: (target: ConnectTarget, timeoutMs: number) => Promise<Reached>,
): Promise<Reached> {
  for (const target of targets.slice(0, -1)) {
    try {
      return await reach(target, TIMEOUT_BEFORE_NEXT_MS)
    } catch {
      signal.throwIfAborted()
    }
  }
  return reach(targets.at(-1)!, CONNECT_TIMEOUT_MS)
}

/**
 * The small server of this computer has only one address of "localhost". At the other one, any user could wait for people
 * and listen to them.
 */
function splitAddress(address: string): ConnectTarget {
  const { host, port } = splitHostPort(address)
  return { host: /^localhost$/i.test(host) ? '127.0.0.1' : host, port: port || DEFAULT_VOICE_PORT }
}
