import type { Stored } from '../settings/kinds.ts'

const STATUSES = ['blocked', 'friend', 'acquaintance'] as const
const DISPLAY_MODES = ['custom-and-nickname', 'custom-only', 'nickname-only'] as const

export type ContactStatus = (typeof STATUSES)[number]
type ContactDisplayMode = (typeof DISPLAY_MODES)[number]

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

/** Nobody hears whom they have blocked, whatever their switches say. */
export const isSilenced = ({ status, ignore }: ContactDefaults) => status === 'blocked' || ignore.mute

/** Storage may hold anything: what is no known value counts as the default. */
export function normalizeContactSettings(stored: Stored): ContactDefaults {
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
