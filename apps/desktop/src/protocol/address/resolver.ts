import type { SrvRecord } from 'node:dns'
import { joinHostPort } from '@brondal/shared/connect/host-port.ts'
import { ensureVoicePort, getSrvHost, type ResolvedServerAddress, withoutRootDot } from './forms.ts'
import { lookupNamedServer } from './named-server.ts'
import { orderSrvRecords, resolveSrvWithTimeout } from './srv.ts'
import { answerWithin } from './time-limit.ts'
import { type AddressLookups, queryTsdnsServer, RESOLVED_TTL_MS, TsdnsFallbackResolver } from './tsdns.ts'

const SRV_LOOKUP_TIMEOUT_MS = 3_000
/** Every single question has its limit; this one holds for all questions about one address together. */
const RESOLVE_LIMIT_MS = 12_000

const network: AddressLookups = {
  srv: (name, signal) => resolveSrvWithTimeout(name, signal, SRV_LOOKUP_TIMEOUT_MS),
  tsdns: queryTsdnsServer,
  namedServer: lookupNamedServer,
}

/** Turns a server address as people type it into the addresses to try, best first. */
export class ServerAddressResolver {
  readonly #lookups: AddressLookups
  readonly #fallback: TsdnsFallbackResolver

  constructor(lookups = network) {
    this.#lookups = lookups
    this.#fallback = new TsdnsFallbackResolver(lookups)
  }

  /** Fails only for an empty address: whatever else goes wrong, the address itself is worth a try. */
  async resolve(address: string, signal?: AbortSignal): Promise<ResolvedServerAddress[]> {
    signal?.throwIfAborted()
    const text = address.trim()
    if (text === '') throw new Error('empty address')

    const host = getSrvHost(text)
    const direct = { addr: ensureVoicePort(text), source: 'Direct' as const }
    const expiry = new Date(Date.now() + RESOLVED_TTL_MS)
    if (host === undefined) return [{ ...direct, expiry }]

    const found = await answerWithin(RESOLVE_LIMIT_MS, signal, async (ending) => {
      const records = await this.#findRecords(host, ending)
      if (records) {
        return orderSrvRecords(records).map(({ name, port }) => ({
          addr: joinHostPort({ host: withoutRootDot(name), port }),
          source: 'DNS SRV' as const,
          expiry,
        }))
      }
      const isHostName = host.includes('.') || host === 'localhost'
      return isHostName ? undefined : this.#fallback.resolve(text, ending)
    })
    return found ?? [{ ...direct, expiry }]
  }

  async #findRecords(host: string, signal: AbortSignal): Promise<SrvRecord[] | undefined> {
    // All names are asked at once, and the first one that has records need not wait for those after it.
    const answers = srvNames(host).map((name) => this.#lookups.srv(name, signal))
    for (const answer of answers) {
      const records = await answer
      if (records) return records
    }
    return undefined
  }
}

/** Our own service before the older one, and the host itself before its domain. */
function srvNames(host: string): string[] {
  const candidates = new Set([host, host.split('.').slice(-2).join('.')])
  return ['_brd._udp', '_ts3._udp'].flatMap((service) =>
    [...candidates].map((candidate) => `${service}.${candidate}`),
  )
}
