import { readStoredJson, writeStored } from '../storage/stored.ts'

export const CONTACTS_KEY = 'brondal.contacts.v1'
export const CONTACT_DEFAULTS_KEY = 'brondal.contacts.defaults.v1'
export const CONTACTS_CHANGED_EVENT = 'brondal-contacts-changed'
/** Opens the contacts dialog of the main window, see `storage/open-request.ts`. */
export const OPEN_CONTACTS = { key: 'brondal.requestOpenContacts', event: 'brondal-open-contacts' }

const STATUSES = ['blocked', 'friend', 'acquaintance'] as const
const DISPLAY_MODES = ['custom-and-nickname', 'custom-only', 'nickname-only'] as const

export type ContactStatus = (typeof STATUSES)[number]
export type ContactDisplayMode = (typeof DISPLAY_MODES)[number]

/** What people do not want to hear or see of a contact. */
export type ContactIgnoreFlags = {
  mute: boolean
  serverChannelChat: boolean
  privateChat: boolean
  poke: boolean
  avatar: boolean
  awayMessage: boolean
}

/** What a new contact starts with. */
export type ContactDefaults = {
  status: ContactStatus
  displayMode: ContactDisplayMode
  ignore: ContactIgnoreFlags
  whisper: 'allow' | 'deny'
}

export const DEFAULT_IGNORE: ContactIgnoreFlags = {
  mute: false,
  serverChannelChat: false,
  privateChat: false,
  poke: false,
  avatar: false,
  awayMessage: false,
}

export const DEFAULT_CONTACT_DEFAULTS: ContactDefaults = {
  status: 'acquaintance',
  displayMode: 'custom-and-nickname',
  ignore: DEFAULT_IGNORE,
  whisper: 'allow',
}

/** Storage may hold anything: what is no known value counts as the default. */
export function normalizeContactSettings(stored: Record<string, unknown>): ContactDefaults {
  const ignored = Object(stored.ignore)
  return {
    status: STATUSES.find((status) => status === stored.status) ?? 'acquaintance',
    displayMode: DISPLAY_MODES.find((mode) => mode === stored.displayMode) ?? 'custom-and-nickname',
    ignore: Object.fromEntries(
      Object.keys(DEFAULT_IGNORE).map((flag) => [flag, Boolean(ignored[flag])]),
    ) as ContactIgnoreFlags,
    whisper: stored.whisper === 'deny' ? 'deny' : 'allow',
  }
}

export function loadContactDefaults(): ContactDefaults {
  return normalizeContactSettings(Object(readStoredJson(CONTACT_DEFAULTS_KEY)))
}

export function saveContactDefaults(defaults: ContactDefaults): void {
  writeStored(CONTACT_DEFAULTS_KEY, JSON.stringify(normalizeContactSettings(defaults)))
  window.dispatchEvent(new Event(CONTACTS_CHANGED_EVENT))
}
