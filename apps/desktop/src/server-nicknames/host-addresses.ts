import { lookup } from 'node:dns/promises'
import { sideBySide } from '@brondal/shared/side-by-side.ts'
import { isLiteralIpHost } from '../session/joining/address.ts'

const DNS_CACHE_TTL_MS = 10 * 60_000
/** The system looks up few names at once: those whose DNS is silent would hold up all others. */
const LOOKUPS_AT_ONCE = 2

/** Where the hosts are that people are likely to connect to next, so that no connect waits for a look-up. */
export class HostAddresses {
  /** Without an address, a connect looks the host up itself. */
  readonly #known = new Map<string, { address?: string; at: number }>()

  get(host: string): string | undefined {
    const known = this.#known.get(host)
    return known && isRecent(known.at) ? known.address : undefined
  }

  /** Nothing answers there. The host may have moved. */
  distrust(host: string): void {
    this.#known.set(host, { at: Date.now() })
  }

  async lookUp(hosts: string[]): Promise<void> {
    for (const [host, { at }] of this.#known) if (!isRecent(at)) this.#known.delete(host)
    const unknown = new Set(hosts.filter((host) => !isLiteralIpHost(host) && !this.#known.has(host)))
    // Until there is an answer. Nobody asks for it once more meanwhile.
    for (const host of unknown) this.distrust(host)
    await sideBySide(unknown, LOOKUPS_AT_ONCE, (host) => this.#lookUpOne(host))
  }

  async #lookUpOne(host: string): Promise<void> {
    const found = await lookup(host, 4).catch(() => undefined)
    if (found) this.#known.set(host, { address: found.address, at: Date.now() })
  }
}

/** By the time of day, which goes on while the computer sleeps: addresses change overnight. It may also be set back. */
const isRecent = (at: number) => Math.abs(Date.now() - at) < DNS_CACHE_TTL_MS
