import type { Stored } from '../settings/kinds.ts'
import { type ContactDefaults, normalizeContactSettings } from './defaults.ts'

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

/** Some unique ids were stored as the protocol writes them. */
export function normalizeContactUniqueId(uniqueId: unknown): string {
  if (typeof uniqueId !== 'string') return ''
  const escapes: Record<string, string> = { s: ' ', p: '|', n: '\n', r: '\r', t: '\t', '/': '/', '\\': '\\' }
  return uniqueId.replace(/\\([spnrt/\\])/g, (_, letter: string) => escapes[letter]!).trim()
}

export function normalizeContact(stored: Stored): Contact {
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

/** Without what cannot be read, and with the later one of two records for somebody. */
export function readContacts(stored: unknown): readonly Contact[] | undefined {
  if (!Array.isArray(stored)) return undefined
  const contacts = stored.map((entry) => normalizeContact(Object(entry))).filter(({ uniqueId }) => uniqueId)
  return [...new Map(contacts.map((contact) => [contact.uniqueId, contact])).values()]
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')
