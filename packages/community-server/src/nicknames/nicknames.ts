import { createHash } from 'node:crypto'
import { isIP } from 'node:net'
import { domainToASCII } from 'node:url'
import { ownText } from '@brondal/shared/own-text.ts'
import { looksLikeNickname } from '@brondal/shared/server-nicknames/nickname.ts'
import type {
  ServerNicknameCreate,
  ServerNicknameTargetType,
} from '@brondal/shared/server-nicknames/records.ts'
import { type Account, type Community, LONGEST_HOST, type Nickname } from '../community.ts'
import { json } from '../http.ts'
import { Refusal } from '../refusal.ts'

export const MOST_NICKNAMES = 5
export const EXPIRY_DAYS = 30
const HOUR_MS = 60 * 60 * 1000
const EXPIRY_MS = EXPIRY_DAYS * 24 * HOUR_MS

/** Those that somebody has used lately. All others are free again. */
function livingNicknames({ nicknames }: Community): Nickname[] {
  const oldest = Date.now() - EXPIRY_MS
  return nicknames.filter(({ lastUsedAt }) => lastUsedAt > oldest)
}

export function nicknamesOf(community: Community, account: Account): Nickname[] {
  return livingNicknames(community).filter(({ accountId }) => accountId === account.id)
}

export function expiresAt({ lastUsedAt }: Nickname): string {
  return new Date(lastUsedAt + EXPIRY_MS).toISOString()
}

export function createNickname(community: Community, account: Account, wanted: ServerNicknameCreate): void {
  if (nicknamesOf(community, account).length >= MOST_NICKNAMES) {
    throw new Refusal('nickname.full', { max: MOST_NICKNAMES })
  }
  const target = readTarget(community, wanted)
  community.lastNicknameId += 1
  const entry = { id: community.lastNicknameId, accountId: account.id, lastUsedAt: Date.now(), ...target }
  community.nicknames.push(entry)
  takeOver(community, entry)
}

export function updateNickname(
  community: Community,
  account: Account,
  id: number,
  wanted: ServerNicknameCreate,
): void {
  const entry = mustBeOwn(community, account, id)
  Object.assign(entry, readTarget(community, wanted, entry), { lastUsedAt: Date.now() })
  takeOver(community, entry)
}

/** Whoever had the name has not used it lately. All others of that kind stay: the clock may only be ahead. */
function takeOver(community: Community, entry: Nickname): void {
  const name = entry.nickname.toLowerCase()
  const stays = (other: Nickname) => other === entry || other.nickname.toLowerCase() !== name
  community.nicknames = community.nicknames.filter(stays)
}

export function deleteNickname(community: Community, account: Account, id: number): void {
  const entry = mustBeOwn(community, account, id)
  community.nicknames = community.nicknames.filter((other) => other !== entry)
}

/** Anybody may say that they use one, as often as they like. Once an hour is enough to write down. */
export function touchNickname(community: Community, nickname: string): void {
  const entry = findNickname(community, nickname.trim())
  if (entry && Date.now() - entry.lastUsedAt > HOUR_MS) entry.lastUsedAt = Date.now()
}

const directories = new WeakMap<Community, ReturnType<typeof makeDirectory>>()

/** What everybody may know, made once for all who ask at the same moment: there may be thousands of entries. */
export function nicknameDirectory(community: Community) {
  const directory = directories.get(community) ?? makeDirectory(community)
  directories.set(community, directory)
  setImmediate(() => directories.delete(community))
  return directory
}

/** The answer, and a mark that changes whenever the entries do. */
function makeDirectory(community: Community) {
  const items = Object.fromEntries(
    livingNicknames(community).map(({ nickname, host, port, targetType }) => [
      nickname,
      { host, port, target_type: targetType },
    ]),
  )
  const etag = createHash('sha1').update(JSON.stringify(items)).digest('hex')
  return { etag, answer: json({ ok: true, etag, generated_at: Date.now(), items }) }
}

function findNickname(community: Community, nickname: string): Nickname | undefined {
  const wanted = nickname.toLowerCase()
  return livingNicknames(community).find((entry) => entry.nickname.toLowerCase() === wanted)
}

function mustBeOwn(community: Community, account: Account, id: number): Nickname {
  const entry = nicknamesOf(community, account).find((own) => own.id === id)
  if (!entry) throw new Refusal('nickname.gone')
  return entry
}

function readTarget(community: Community, wanted: ServerNicknameCreate, current?: Nickname) {
  const nickname = wanted.nickname.trim()
  if (!looksLikeNickname(nickname)) throw new Refusal('nickname.invalid')
  const holder = findNickname(community, nickname)
  if (holder && holder !== current) throw new Refusal('nickname.taken', { nickname })
  const host = wanted.host.trim().replace(/^\[(.*)\]$/, '$1')
  const isAddress = isIP(host) > 0
  const isHost =
    host.length <= LONGEST_HOST && (isAddress || (wanted.targetType === 'domain' && isHostName(host)))
  if (!isHost || wanted.port > 65_535) throw new Refusal('nickname.hostInvalid', { host: wanted.host })
  const targetType: ServerNicknameTargetType = isAddress ? 'ip' : 'domain'
  return { nickname: ownText(nickname), host: ownText(host), port: wanted.port, targetType }
}

function isHostName(host: string): boolean {
  return /^[a-z0-9_]([a-z0-9_.-]{0,251}[a-z0-9_.])?$/i.test(domainToASCII(host))
}
