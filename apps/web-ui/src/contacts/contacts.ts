import { getIntlLocale } from '../i18n/language.ts'
import { requestOpen } from '../storage/open-request.ts'
import { readStoredJson, writeStored } from '../storage/stored.ts'
import {
  CONTACTS_CHANGED_EVENT,
  CONTACTS_KEY,
  type ContactDefaults,
  type ContactStatus,
  DEFAULT_IGNORE,
  loadContactDefaults,
  normalizeContactSettings,
  OPEN_CONTACTS,
} from './defaults.ts'

/** Somebody whom people want to know again, on every server. */
export type Contact = ContactDefaults & {
  uniqueId: string
  nickname: string
  customName: string
  phoneticName: string
  /** Milliseconds since 1970. */
  lastSeenAt: number | null
  lastSeenServer: string | null
}

const SEEN_AGAIN_AFTER_MS = 30_000

/** Some unique ids were stored as the protocol writes them. */
export function normalizeContactUniqueId(uniqueId: unknown): string {
  if (typeof uniqueId !== 'string') return ''
  const escapes: Record<string, string> = { s: ' ', p: '|', n: '\n', r: '\r', t: '\t', '/': '/', '\\': '\\' }
  return uniqueId.replace(/\\([spnrt/\\])/g, (_, letter: string) => escapes[letter]!).trim()
}

export function loadContacts(): Contact[] {
  const contacts = cleaned(readStoredJson(CONTACTS_KEY))
  const { compare } = new Intl.Collator(getIntlLocale())
  const nameOf = ({ customName, nickname }: Contact) => customName || nickname
  return contacts.sort((a, b) => compare(nameOf(a), nameOf(b)))
}

export function saveContacts(contacts: Contact[]): void {
  writeStored(CONTACTS_KEY, JSON.stringify(cleaned(contacts)))
  window.dispatchEvent(new Event(CONTACTS_CHANGED_EVENT))
}

/** Calls the handler when this window or another one changed the contacts. */
export function subscribeContactsChanged(handler: () => void): () => void {
  const closing = new AbortController()
  const { signal } = closing
  window.addEventListener(CONTACTS_CHANGED_EVENT, handler, { signal })
  window.addEventListener('storage', ({ key }) => key === CONTACTS_KEY && handler(), { signal })
  return () => closing.abort()
}

export function getContact(uniqueId: string | null | undefined): Contact | undefined {
  const id = normalizeContactUniqueId(uniqueId)
  return id ? loadContacts().find((contact) => contact.uniqueId === id) : undefined
}

export function upsertContact(uniqueId: string, change: Partial<Contact>): Contact {
  const id = normalizeContactUniqueId(uniqueId)
  if (!id) throw new Error('uniqueId required')
  const contacts = loadContacts()
  const before = contacts.find((contact) => contact.uniqueId === id)
  const nickname = change.nickname?.trim() || before?.nickname
  const contact = normalizeContact({ ...loadContactDefaults(), ...before, ...change, nickname, uniqueId: id })
  saveContacts([...contacts.filter((other) => other !== before), contact])
  return contact
}

export function removeContact(uniqueId: string): void {
  const id = normalizeContactUniqueId(uniqueId)
  if (id) saveContacts(loadContacts().filter((contact) => contact.uniqueId !== id))
}

/** Whoever gets blocked is heard no more, and whoever is forgiven is heard again. */
export function setContactStatus(uniqueId: string, status: ContactStatus, nickname?: string): Contact {
  const wasBlocked = getContact(uniqueId)?.status === 'blocked'
  const isBlocked = status === 'blocked'
  const ignore = isBlocked ? { ...DEFAULT_IGNORE, mute: true, privateChat: true, poke: true } : DEFAULT_IGNORE
  const rules = { ignore, whisper: isBlocked ? 'deny' : 'allow' } as const
  return upsertContact(uniqueId, { status, nickname, ...(isBlocked !== wasBlocked && rules) })
}

/** undefined for somebody who is no contact. */
export function contactAllowsWhisper(uniqueId: string): boolean | undefined {
  const contact = getContact(uniqueId)
  return contact && contact.status !== 'blocked' && contact.whisper === 'allow'
}

/** Notes where contacts were seen last, and what they are called now. */
export function touchContactsFromTree(
  seen: { uniqueId: string | null; nickname: string }[],
  serverName = '',
  now = Date.now(),
): void {
  const nicknames = new Map(
    seen.map(({ uniqueId, nickname }) => [normalizeContactUniqueId(uniqueId), nickname.trim()]),
  )
  const server = serverName.trim()
  let hasChanged = false
  const contacts = loadContacts().map((contact) => {
    const seenAs = nicknames.get(contact.uniqueId)
    if (seenAs === undefined) return contact
    const nickname = seenAs || contact.nickname
    const lastSeenServer = server || contact.lastSeenServer
    const isStale = now - (contact.lastSeenAt ?? 0) >= SEEN_AGAIN_AFTER_MS
    if (!isStale && nickname === contact.nickname && lastSeenServer === contact.lastSeenServer) return contact
    hasChanged = true
    return { ...contact, nickname, lastSeenServer, lastSeenAt: isStale ? now : contact.lastSeenAt }
  })
  if (hasChanged) saveContacts(contacts)
}

export function requestOpenContactsDialog(uniqueId?: string): void {
  requestOpen(OPEN_CONTACTS, JSON.stringify({ at: Date.now(), selectUniqueId: uniqueId ?? null }))
}

/** Without what cannot be read, and with the later one of two records for somebody. */
function cleaned(stored: unknown): Contact[] {
  const contacts = (Array.isArray(stored) ? stored : [])
    .filter((entry) => typeof entry === 'object' && entry !== null)
    .map((entry) => normalizeContact(entry as Record<string, unknown>))
    .filter(({ uniqueId }) => uniqueId)
  return [...new Map(contacts.map((contact) => [contact.uniqueId, contact])).values()]
}

function normalizeContact(stored: Record<string, unknown>): Contact {
  const { lastSeenAt } = stored
  return {
    uniqueId: normalizeContactUniqueId(stored.uniqueId),
    nickname: textOf(stored.nickname),
    customName: textOf(stored.customName),
    phoneticName: textOf(stored.phoneticName),
    ...normalizeContactSettings(stored),
    lastSeenAt: typeof lastSeenAt === 'number' && Number.isFinite(lastSeenAt) ? lastSeenAt : null,
    lastSeenServer: textOf(stored.lastSeenServer).trim() || null,
  }
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')
