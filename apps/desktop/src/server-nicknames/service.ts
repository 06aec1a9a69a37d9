import { readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { looksLikeNickname } from '@brondal/shared/server-nicknames/nickname.ts'
import { keptForApplication } from '../application/kept.ts'
import { askCommunity, isTimeout } from '../community/ask.ts'
import { Complaints } from '../community/complaints.ts'
import { Failure } from '../i18n/failure.ts'
import { saveJson } from '../settings/save-json.ts'
import {
  addressOf,
  directoryFile,
  EMPTY_DIRECTORY,
  keyOf,
  quoteEtag,
  readDirectoryFile,
  readEtag,
  readItems,
} from './directory.ts'
import { HostAddresses } from './host-addresses.ts'
import { API_BASE, postJson, readReply } from './reply.ts'

const DIRECTORY_REFRESH_MS = 70_000
const DIRECTORY_TIMEOUT_MS = 4_000
const NICKNAMES_REMEMBERED = 20
const FORMER_FILES = ['server-nickname-resolve-cache.bin', 'server-nickname-resolve-cache.json']

/**
 * How new the directory has to be. "newest" asks whether there is another one, and "whole" takes it all once more,
 * whatever its tag says.
 */
const NEEDS = ['recent', 'newest', 'whole'] as const
type Need = (typeof NEEDS)[number]

/** Where a server is that people know by its nickname. */
type ServerNicknameConnectTarget = {
  /** With capital and small letters as people typed them. */
  nickname: string
  connectAddress: string
}

export const serverNicknamesOf = keptForApplication(
  ({ settingsFolder }) => new ServerNicknameService(settingsFolder),
)

/**
 * Knows where each server nickname leads. The directory is public and small enough to be kept as a whole, so most
 * connects ask nobody.
 */
export class ServerNicknameService {
  readonly #path: string
  readonly #addresses = new HostAddresses()
  readonly #complaints = new Complaints('[server-nicknames] no new directory')
  /** The last ones come last. */
  readonly #used = new Set<string>()
  readonly #restored: Promise<void>
  /** Why there may be nicknames that this does not know. */
  failure: unknown
  #directory = EMPTY_DIRECTORY
  #refresh: { need: Need; ended: Promise<void> } | undefined

  constructor(settingsFolder: string) {
    this.#path = join(settingsFolder, 'server-nickname-directory.bin')
    this.#restored = this.#restore()
    for (const name of FORMER_FILES) rm(join(settingsFolder, name), { force: true }).catch(() => {})
  }

  /** Undefined for what is no nickname, or one that nobody has taken. A reconnect wants to know where it leads now. */
  async tryResolveForConnect(
    input: string,
    { isReconnect = false } = {},
  ): Promise<ServerNicknameConnectTarget | undefined> {
    if (!looksLikeNickname(input)) return undefined
    await this.#restored
    const isKnown = this.#directory.items.has(keyOf(input))
    if (isReconnect) await this.#attempt('newest')
    else if (!isKnown) await this.#attempt(this.#isEmpty ? 'recent' : 'whole')
    else if (this.#isStale) void this.#attempt()

    const item = this.#directory.items.get(keyOf(input))
    if (!item) return undefined
    const host = (!isReconnect && this.#addresses.get(item.host)) || item.host
    return { nickname: input.trim(), connectAddress: addressOf({ ...item, host }) }
  }

  /** The connect has worked: the service keeps a nickname as long as it is used. */
  touch(nickname: string): void {
    this.#used.delete(keyOf(nickname))
    this.#used.add(keyOf(nickname))
    if (this.#used.size > NICKNAMES_REMEMBERED) this.#used.delete(this.#used.values().next().value!)
    const question = { action: 'touch', nickname: nickname.trim() }
    postJson(question, { withinMs: DIRECTORY_TIMEOUT_MS, refusal: 'serverNicknames.failed' }).catch(() => {})
  }

  /** The connect has failed. */
  distrustAddress(nickname: string): void {
    const item = this.#directory.items.get(keyOf(nickname))
    if (item) this.#addresses.distrust(item.host)
  }

  /** Keeps the directory recent. `getCandidates` tells what people may want to connect to. */
  startBackgroundPrefetch(getCandidates: () => string[], signal: AbortSignal): void {
    const prefetch = async () => {
      await this.#restored
      await this.#attempt()
      const items = [...getCandidates(), ...this.#used].map((name) => this.#directory.items.get(keyOf(name)))
      await this.#addresses.lookUp(items.flatMap((item) => item?.host ?? []))
    }
    const timer = setInterval(prefetch, DIRECTORY_REFRESH_MS).unref()
    signal.addEventListener('abort', () => clearInterval(timer))
    void prefetch()
  }

  /** One request at a time. Whoever needs no more than the running one brings waits for that. */
  async refreshDirectory(need: Need = 'recent'): Promise<void> {
    if (need === 'recent' && !this.#isStale && !this.#isEmpty) return
    const running = this.#refresh
    if (running) {
      await running.ended
      return NEEDS.indexOf(running.need) >= NEEDS.indexOf(need) ? undefined : this.refreshDirectory(need)
    }
    const ended = this.#fetchDirectory(need).finally(() => {
      this.#refresh = undefined
    })
    this.#refresh = { need, ended }
    await ended
  }

  async #fetchDirectory(need: Need): Promise<void> {
    const { etag } = this.#directory
    const headers = need !== 'whole' && etag ? { 'If-None-Match': quoteEtag(etag) } : undefined
    const question = { headers, withinMs: DIRECTORY_TIMEOUT_MS }
    const answer = await askCommunity(`${API_BASE}?action=directory`, question)
    const fetchedAt = Date.now()
    if (answer.status === 304) {
      this.#directory = { ...this.#directory, fetchedAt }
      return
    }
    const reply = readReply(answer)
    const items = readItems(reply.items)
    this.#directory = { items, etag: readEtag(reply, answer.headers.get('etag')), fetchedAt }
    console.info(`[server-nicknames] directory loaded count=${items.size}`)
    // The next start does without it.
    saveJson(this.#path, directoryFile(this.#directory)).catch(() => {})
  }

  async #restore(): Promise<void> {
    const text = await readFile(this.#path, 'utf8').catch(() => undefined)
    if (text === undefined) return
    const restored = readDirectoryFile(text)
    if (restored) this.#directory = restored
    else console.warn('[server-nicknames] directory cache unreadable')
  }

  /** What we know already serves as well, so a failure is for the log alone. */
  #attempt(need?: Need): Promise<void> {
    return this.refreshDirectory(need).then(
      () => {
        this.failure = undefined
        this.#complaints.worked()
      },
      (error) => {
        this.failure = isTimeout(error) ? new Failure('serverNicknames.tooSlow') : error
        this.#complaints.failed(error)
      },
    )
  }

  get #isStale(): boolean {
    // The clock may have been ahead then.
    return Math.abs(Date.now() - this.#directory.fetchedAt) >= DIRECTORY_REFRESH_MS
  }

  get #isEmpty(): boolean {
    return this.#directory.items.size === 0
  }
}
