import { lookup } from 'node:dns/promises'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import {
  DEFAULT_VOICE_PORT,
  type HostPort,
  joinHostPort,
  normalizeAddress,
  splitHostPort,
} from '@brondal/shared/connect/host-port.ts'
import {
  type VoipBlacklist,
  VoipBlacklistResponseSchema,
  VoipBlacklistSchema,
  type VoipVerdict,
} from '@brondal/shared/voip-blacklist/records.ts'
import { z } from 'zod'
import { keptForApplication } from '../application/kept.ts'
import { askCommunity } from '../community/ask.ts'
import { Complaints } from '../community/complaints.ts'
import { ServerAddressResolver } from '../protocol/address/resolver.ts'
import { saveJson } from '../settings/save-json.ts'

const REFRESH_EVERY_MS = 10 * 60_000
const ANSWER_WITHIN_MS = 10_000
/** The connect itself looks the server up as well, and says what is wrong with its name. */
const LOOK_UP_WITHIN_MS = 3_000
/** Some name servers never say where a service is. The rest of the time is for where it leads. */
const FIND_SERVICE_WITHIN_MS = 2_000

const FileSchema = z.object({ etag: z.string(), servers: VoipBlacklistSchema })

export const voipBlacklistOf = keptForApplication(
  ({ settingsFolder }) => new VoipBlacklistService(settingsFolder),
)

/** Knows the bad servers. The list is kept as a whole, so nobody is ever asked about a single address. */
export class VoipBlacklistService {
  readonly #path: string
  readonly #restored: Promise<void>
  readonly #complaints = new Complaints('[voip-blacklist] no new list')
  #verdicts = new Map<string, VoipVerdict>()
  #etag = ''

  constructor(settingsFolder: string) {
    this.#path = join(settingsFolder, 'voip-blacklist.json')
    this.#restored = this.#restore()
  }

  /** The worst that is known of whatever the address leads to. */
  async findVerdict(address: string): Promise<VoipVerdict | undefined> {
    await this.#restored
    if (this.#verdicts.size === 0) return undefined
    const typed = splitHostPort(normalizeAddress(address))
    const found = await Promise.race([placesOf(typed), delay(LOOK_UP_WITHIN_MS, [], { ref: false })])
    const verdicts = [typed, ...found].flatMap(({ host, port = DEFAULT_VOICE_PORT }) => [
      this.#verdicts.get(keyOf({ host })),
      this.#verdicts.get(keyOf({ host, port })),
    ])
    return verdicts.find((verdict) => verdict === 'blacklisted') ?? verdicts.find(Boolean)
  }

  keepRecent(signal: AbortSignal): void {
    const timer = setInterval(() => this.refresh(), REFRESH_EVERY_MS).unref()
    signal.addEventListener('abort', () => clearInterval(timer))
    void this.refresh()
  }

  /** Without an answer, what is known stays. */
  async refresh(): Promise<void> {
    await this.#restored
    try {
      const answer = await askCommunity('/api/voip-blacklist', {
        base: process.env.BRONDAL_VOIP_BLACKLIST_URL?.trim().replace(/\/+$/, '') || undefined,
        headers: this.#etag ? { 'If-None-Match': this.#etag } : undefined,
        withinMs: ANSWER_WITHIN_MS,
      })
      if (answer.status !== 304) {
        const { servers } = VoipBlacklistResponseSchema.parse(JSON.parse(answer.text))
        this.#take(servers, answer.headers.get('etag') ?? '')
        saveJson(this.#path, { etag: this.#etag, servers }).catch(() => {})
      }
      this.#complaints.worked()
    } catch (error) {
      this.#complaints.failed(error)
    }
  }

  async #restore(): Promise<void> {
    try {
      const { servers, etag } = FileSchema.parse(JSON.parse(await readFile(this.#path, 'utf8')))
      this.#take(servers, etag)
    } catch {
      // The next answer brings all of it.
    }
  }

  #take(servers: VoipBlacklist, etag: string): void {
    const entries = Object.entries(servers)
    this.#verdicts = new Map(entries.map(([address, verdict]) => [keyOf(splitHostPort(address)), verdict]))
    this.#etag = etag
  }
}

/** All that a connect may lead to, by name and by number. */
async function placesOf(typed: HostPort): Promise<HostPort[]> {
  const numbers = numbersOf(typed)
  const found = await new ServerAddressResolver()
    .resolve(joinHostPort(typed), AbortSignal.timeout(FIND_SERVICE_WITHIN_MS))
    .catch(() => [])
  const others = found.filter(({ source }) => source !== 'Direct').map(({ addr }) => splitHostPort(addr))
  return [typed, ...others, ...(await Promise.all([numbers, ...others.map(numbersOf)])).flat()]
}

async function numbersOf({ host, port }: HostPort): Promise<HostPort[]> {
  const addresses = await lookup(host, { all: true }).catch(() => [])
  return addresses.map(({ address }) => ({ host: address, port }))
}

/** The same for every way to write a host. */
function keyOf({ host, port }: HostPort): string {
  const written = URL.parse(`http://${joinHostPort({ host })}`)?.hostname ?? host
  return `${written.replace(/\.$/, '')} ${port ?? ''}`
}
