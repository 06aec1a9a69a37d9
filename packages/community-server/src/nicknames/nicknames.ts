import { createHash, randomInt } from 'node:crypto'
import { isIP } from 'node:net'
import { domainToASCII } from 'node:url'
import { record } from '@brondal/serving/records/record.ts'
import { ownText } from '@brondal/shared/own-text.ts'
import { looksLikeNickname } from '@brondal/shared/server-nicknames/nickname.ts'
import type {
  ServerNicknameCreate,
  ServerNicknameTargetType,
} from '@brondal/shared/server-nicknames/records.ts'
import type { Community } from '../community.ts'
import { json, madeOnce } from '../http.ts'
import { type Account, LONGEST_HOST, type Nickname } from '../lasting.ts'
import { Refusal } from '../refusal.ts'

export const MOST_NICKNAMES = 5
export const EXPIRY_DAYS = 30
const HOUR_MS = 60 * 60 * 1000
const EXPIRY_MS = EXPIRY_DAYS * 24 * HOUR_MS

/** Those that somebody has used lately. All others are free again. */
const isLiving = ({ lastUsedAt }: Nickname) => lastUsedAt > Date.now() - EXPIRY_MS

export function nicknamesOf({ nicknames }: Community, { id }: Account): Nickname[] {
  const own = nicknames.values().filter(({ accountId }) => accountId === id)
  return own.filter(isLiving).toArray()
}

export function expiresAt({ lastUsedAt }: Nickname): string {
  return new Date(lastUsedAt + EXPIRY_MS).toISOString()
}

export function createNickname(community: Community, account: Account, wanted: ServerNicknameCreate): void {
  if (nicknamesOf(community, account).length >= MOST_NICKNAMES) {
    throw new Refusal('nickname.full', { max: MOST_NICKNAMES })
  }
  const target = readTarget(community, wanted)
  keep(community, { id: randomInt(1, 2 ** 47), accountId: account.id, lastUsedAt: Date.now(), ...target })
}

export function updateNickname(
  community: Community,
  account: Account,
  id: number,
  wanted: ServerNicknameCreate,
): void {
  const entry = mustBeOwn(community, account, id)
  const target = readTarget(community, wanted, entry)
  community.nicknames.delete(keyOf(entry))
  keep(community, { ...entry, ...target, lastUsedAt: Date.now() })
}

/** In the place of whoever had the name, and has not used it lately. */
function keep({ nicknames }: Community, entry: Nickname): void {
  nicknames.set(keyOf(entry), record(entry))
}

export function deleteNickname(community: Community, account: Account, id: number): void {
  community.nicknames.delete(keyOf(mustBeOwn(community, account, id)))
}

/** Anybody may say that they use one, as often as they like. Once an hour is enough to write down. */
export function touchNickname(community: Community, nickname: string): void {
  const entry = findNickname(community, nickname.trim())
  if (entry && Date.now() - entry.lastUsedAt > HOUR_MS) entry.lastUsedAt = Date.now()
}

/** What everybody may know, and a mark that changes whenever the entries do. There may be thousands. */
export const nicknameDirectory = madeOnce(({ nicknames }: Community) => {
  const items = Object.fromEntries(
    nicknames
      .values()
      .filter(isLiving)
      .map(({ nickname, host, port, targetType }) => [nickname, { host, port, target_type: targetType }]),
  )
  const etag = createHash('sha1').update(JSON.stringify(items)).digest('hex')
  return { etag, answer: json({ ok: true, etag, generated_at: Date.now(), items }) }
})

const keyOf = ({ nickname }: Pick<Nickname, 'nickname'>) => nickname.toLowerCase()

function findNickname({ nicknames }: Community, nickname: string): Nickname | undefined {
  const entry = nicknames.get(keyOf({ nickname }))
  return entry && isLiving(entry) ? entry : undefined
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
