/*
 * Keeps the contacts and the defaults for new ones in two settings, and holds the rules for
 * changing them. Each change reads the current list, builds a new one and writes it whole; lookups
 * go through a map that is built once per stored list. Ids are normalized on the way in, so
 * callers may pass them escaped or with spaces around them. Blocking somebody is more than a
 * status, which is why it has a function of its own, and sightings from the channel tree are
 * written sparingly.
 */
import { getIntlLocale } from '../i18n/language.ts'
import { onSetting, readSetting, writeSetting } from '../settings/settings.ts'
import { openInMainWindow } from '../storage/open-request.ts'
import { type Contact, normalizeContact, normalizeContactUniqueId } from './contact.ts'
import { type ContactDefaults, type ContactStatus, DEFAULT_IGNORE } from './defaults.ts'

/** Opens the contacts dialog of the main window, see `storage/open-request.ts`. */
export const OPEN_CONTACTS = { key: 'brondal.requestOpenContacts', event: 'brondal-open-contacts' }

const SEEN_AGAIN_AFTER_MS = 30_000

export const loadContacts = (): Contact[] => byName(readSetting('brondal.contacts.v1'))

/**
 * Sorts by the custom name, or by the nickname where there is none, in the order of the current
 * language. It answers a new array, so the stored one stays as it is.
 */
export function byName(contacts: readonly Contact[]): Contact[] {
  const { compare } = new Intl.Collator(getIntlLocale())
  const nameOf = ({ customName, nickname }: Contact) => customName || nickname
  return contacts.toSorted((a, b) => compare(nameOf(a), nameOf(b)))
}

function saveContacts(contacts: readonly Contact[]): void {
  writeSetting('brondal.contacts.v1', contacts)
}

/** Calls the handler when this window or another one changed the contacts. */
export const subscribeContactsChanged = (handler: () => void): (() => void) =>
  onSetting('brondal.contacts.v1', handler)

/** What a new contact starts with. */
const loadContactDefaults = (): ContactDefaults => readSetting('brondal.contacts.defaults.v1')

export function saveContactDefaults(defaults: ContactDefaults): void {
  writeSetting('brondal.contacts.defaults.v1', defaults)
}

/**
 * The map belongs to exactly this array and is rebuilt when the setting answers another one.
 * Changing the array or the map in place would therefore go unnoticed.
 */
let known: { contacts?: readonly Contact[]; byId: ReadonlyMap<string, Contact> } = { byId: new Map() }

/** For whoever looks up many people: one look at the storage is enough for all. */
export function contactsByUniqueId(): ReadonlyMap<string, Contact> {
  const contacts = readSetting('brondal.contacts.v1')
  if (known.contacts !== contacts)
    known = { contacts, byId: new Map(contacts.map((contact) => [contact.uniqueId, contact])) }
  return known.byId
}

export const getContact = (uniqueId: string | null | undefined): Contact | undefined =>
  contactsByUniqueId().get(normalizeContactUniqueId(uniqueId))

/**
 * Creates or changes a contact. An existing contact keeps its own settings over the defaults, and
 * the change goes over both. Throws if nothing is left of the id.
 */
export function upsertContact(uniqueId: string, change: Partial<Contact>): Contact {
  const id = normalizeContactUniqueId(uniqueId)
  if (!id) throw new Error('uniqueId required')
  const contacts = loadContacts()
  const before = contacts.find((contact) => contact.uniqueId === id)
  // A blank nickname does not wipe out the known one.
  const nickname = change.nickname?.trim() || before?.nickname
  // Nickname and id stand last on purpose: `change` may carry an undefined nickname or an id that
  // is not normalized, and either would otherwise win.
  const contact = normalizeContact({ ...loadContactDefaults(), ...before, ...change, nickname, uniqueId: id })
  // Only the entry found above is left out, by identity, so there is still one record for each id.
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
  // Blocking starts from the plain flags, so what was ignored before is not kept for the day of
  // forgiving.
  const ignore = isBlocked ? { ...DEFAULT_IGNORE, mute: true, privateChat: true, poke: true } : DEFAULT_IGNORE
  const rules = { ignore, whisper: isBlocked ? 'deny' : 'allow' } as const
  // The rules apply only when 'blocked' is entered or left. From friend to acquaintance, ignore
  // and whisper stay as people set them; spreading false adds nothing. A new contact counts as not
  // blocked before.
  return upsertContact(uniqueId, { status, nickname, ...(isBlocked !== wasBlocked && rules) })
}

/** undefined for somebody who is no contact. */
export function contactAllowsWhisper(uniqueId: string): boolean | undefined {
  const contact = getContact(uniqueId)
  // The status outranks the stored whisper setting, which may have been changed to 'allow' after
  // blocking.
  return contact && contact.status !== 'blocked' && contact.whisper === 'allow'
}

/** Notes where contacts were seen last, and what they are called now. */
export function touchContactsFromTree(
  seen: { uniqueId: string | null; nickname: string }[],
  serverName = '',
  now = Date.now(),
): void {
  // A copy, because the shared map must not change before the contacts are saved.
  const contacts = new Map(contactsByUniqueId())
  const server = serverName.trim()
  let hasChanged = false
  for (const { uniqueId, nickname: seenAs } of seen) {
    const contact = contacts.get(normalizeContactUniqueId(uniqueId))
    if (!contact) continue
    const nickname = seenAs.trim() || contact.nickname
    const lastSeenServer = server || contact.lastSeenServer
    // The clock may have been ahead then.
    const isStale = Math.abs(now - (contact.lastSeenAt ?? 0)) >= SEEN_AGAIN_AFTER_MS
    // Seen at 100,000 and again at 129,999 under the same name on the same server, nothing is
    // noted. The tree may report far more often than is worth a write.
    if (!isStale && nickname === contact.nickname && lastSeenServer === contact.lastSeenServer) continue
    hasChanged = true
    // A new name or server alone keeps the old time, so the 30 seconds still run from the last
    // noted sighting.
    const lastSeenAt = isStale ? now : contact.lastSeenAt
    contacts.set(contact.uniqueId, { ...contact, nickname, lastSeenServer, lastSeenAt })
  }
  // One write for the whole list, however many were seen, and none if nothing is new.
  if (hasChanged) saveContacts([...contacts.values()])
}

/**
 * The time makes repeated requests for the same contact differ as text.
 */
export const requestOpenContactsDialog = (uniqueId?: string): Promise<void> =>
  openInMainWindow(OPEN_CONTACTS, JSON.stringify({ at: Date.now(), selectUniqueId: uniqueId ?? null }))

/** Whom another window wants to see. */
export function requestedContact(record = ''): string {
  // The record comes from storage, so anything unreadable, or without a text for the id, has to
  // end as nobody rather than as an error.
  try {
    return normalizeContactUniqueId(Object(JSON.parse(record)).selectUniqueId)
  } catch {
    return ''
  }
}
