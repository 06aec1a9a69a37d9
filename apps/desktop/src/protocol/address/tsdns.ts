import type { SrvRecord } from 'node:dns'
import { connect } from 'node:net'
import { joinHostPort, splitHostPort } from '@brondal/shared/connect/host-port.ts'
import { ensureVoicePort, isLiteralIpHost, type ResolvedServerAddress, withoutRootDot } from './forms.ts'
import { answerWithin } from './time-limit.ts'

const TSDNS_PORT = 41_144
const TSDNS_QUERY_LIMIT_MS = 3_000
/** Longer than any host and port. */
const LONGEST_ANSWER = 1_024
export const RESOLVED_TTL_MS = 600_000
/** The answer for a name can be another name, and two names can point at each other. */
const MOST_NAMES_IN_A_ROW = 3
const MOST_DOMAINS = 3

export type AddressLookups = {
  srv(name: string, signal?: AbortSignal): Promise<SrvRecord[] | undefined>
  tsdns(server: TsdnsServer, host: string, signal?: AbortSignal): Promise<string | undefined>
  namedServer(name: string, signal?: AbortSignal): Promise<string | undefined>
}

type TsdnsServer = { host: string; port: number }

type Found = Omit<ResolvedServerAddress, 'expiry'>

/** Finds servers by the ways that are left when their name has no records of its own. */
export class TsdnsFallbackResolver {
  readonly #lookups: AddressLookups
  readonly #answers = new Map<string, ResolvedServerAddress[]>()

  constructor(lookups: AddressLookups) {
    this.#lookups = lookups
  }

  async resolve(address: string, signal?: AbortSignal): Promise<ResolvedServerAddress[]> {
    return this.#resolve(address, signal, MOST_NAMES_IN_A_ROW)
  }

  async #resolve(
    address: string,
    signal: AbortSignal | undefined,
    namesLeft: number,
  ): Promise<ResolvedServerAddress[]> {
    if (address === '') throw new Error('empty address')
    const known = this.#answers.get(address)
    if (known?.[0] && known[0].expiry.getTime() > Date.now()) return known

    const { host } = splitHostPort(address)
    const direct: Found = { addr: ensureVoicePort(address), source: 'Direct' }
    if (isLiteralIpHost(host)) return [{ ...direct, expiry: new Date(0) }]

    if (!host.includes('.') && host !== 'localhost' && namesLeft > 0) {
      const answer = await this.#lookups.namedServer(host, signal)
      if (answer) return this.#resolve(answer, signal, namesLeft - 1)
    }
    const found = (await this.#askSrv(host, signal)) ?? (await this.#askTsdns(host, signal)) ?? [direct]
    const expiry = new Date(Date.now() + RESOLVED_TTL_MS)
    const answer = found.map((entry) => ({ ...entry, expiry }))
    this.#answers.set(address, answer)
    return answer
  }

  async #askSrv(host: string, signal?: AbortSignal): Promise<Found[] | undefined> {
    const records = await this.#lookups.srv(`_ts3._udp.${host}`, signal)
    return records?.map(({ name, port }) => ({
      addr: joinHostPort({ host: withoutRootDot(name), port }),
      source: 'SRV',
    }))
  }

  async #askTsdns(host: string, signal?: AbortSignal): Promise<Found[] | undefined> {
    const domains = domainsAbove(host)
    for (const domain of domains) {
      for (const { name, port } of (await this.#lookups.srv(`_tsdns._tcp.${domain}`, signal)) ?? []) {
        const answer = await this.#lookups.tsdns({ host: withoutRootDot(name), port }, host, signal)
        if (answer) return [{ addr: ensureVoicePort(answer), source: 'TSDNS-SRV' }]
      }
    }
    for (const domain of domains) {
      const answer = await this.#lookups.tsdns({ host: domain, port: TSDNS_PORT }, host, signal)
      if (answer) return [{ addr: ensureVoicePort(answer), source: 'TSDNS-Direct' }]
    }
    return undefined
  }
}

/** Asks one TSDNS server where a host's voice server is. */
export function queryTsdnsServer(
  server: TsdnsServer,
  host: string,
  signal?: AbortSignal,
): Promise<string | undefined> {
  return answerWithin(TSDNS_QUERY_LIMIT_MS, signal, async (ending) => {
    const socket = connect({ ...server, signal: ending })
    socket.write(`${host}\n`)
    const answer = (await readLine(socket))?.trim()
    return answer === '404' || answer === 'errors' ? undefined : answer || undefined
  })
}

async function readLine(chunks: AsyncIterable<Buffer>): Promise<string | undefined> {
  let received = Buffer.alloc(0)
  for await (const chunk of chunks) {
    received = Buffer.concat([received, chunk])
    const end = received.indexOf('\n')
    if (end >= 0) return received.toString('utf8', 0, end)
    if (received.length > LONGEST_ANSWER) return undefined
  }
  return undefined
}

/** The host itself and the domains above it, without the last label alone. */
function domainsAbove(host: string): string[] {
  const labels = host.split('.')
  return labels
    .slice(0, -1)
    .map((_, index) => labels.slice(index).join('.'))
    .slice(0, MOST_DOMAINS)
}
