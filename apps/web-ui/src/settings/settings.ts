import { useCallback, useSyncExternalStore } from 'react'
import { readStored, removeStored, writeStored } from '../storage/stored.ts'
import type { Kind } from './kinds.ts'
import { CHANGE_EVENTS, SETTINGS } from './table.ts'

type Table = typeof SETTINGS
/** The keys that a line of the table stands for. */
type KeyOf<Line> = Line extends `${infer Start}*` ? `${Start}${string}` : Line

export type SettingKey = KeyOf<keyof Table>
export type SettingValue<Key extends SettingKey> = {
  [Line in keyof Table]: Key extends KeyOf<Line> ? Table[Line]['byDefault'] : never
}[keyof Table]

const known = new Map<string, { text: string | null; value: unknown }>()

/** What people chose, or the default. It is the very same value until it changes, so nobody may change it in place. */
export function readSetting<Key extends SettingKey>(key: Key): SettingValue<Key> {
  const text = readStored(key)
  let latest = known.get(key)
  if (latest?.text !== text) {
    const { byDefault, read } = kindOf(key)
    latest = { text, value: (text === null ? undefined : read(text)) ?? byDefault }
    known.set(key, latest)
  }
  return latest!.value as SettingValue<Key>
}

/** Answers whether it is kept: what a full storage refuses holds until the window closes. */
export function writeSetting<Key extends SettingKey>(key: Key, value: SettingValue<Key>): boolean {
  const isKept = writeStored(key, kindOf(key).write(value))
  tellThisWindow(key)
  return isKept
}

/** From now on the default holds. */
export function removeSetting(key: SettingKey): void {
  removeStored(key)
  tellThisWindow(key)
}

/** Calls the handler after each change, in whatever window. */
export function onSetting(key: SettingKey, handler: () => void): () => void {
  const closing = new AbortController()
  const { signal } = closing
  window.addEventListener(changeEvent(key), () => handler(), { signal })
  // Only the other windows hear this event. It has no key when the whole storage was cleared.
  window.addEventListener('storage', (change) => (change.key ?? key) === key && handler(), { signal })
  return () => closing.abort()
}

/** For views: the setting as it is now. */
export function useSetting<Key extends SettingKey>(key: Key): SettingValue<Key> {
  const follow = useCallback((redraw: () => void) => onSetting(key, redraw), [key])
  return useSyncExternalStore(follow, () => readSetting(key))
}

const changeEvent = (key: SettingKey): string => CHANGE_EVENTS[key as keyof Table] ?? key
const tellThisWindow = (key: SettingKey) => window.dispatchEvent(new Event(changeEvent(key)))

function kindOf(key: SettingKey): Kind<unknown> {
  const isLineOf = (line: string) => line === key || (line.endsWith('*') && key.startsWith(line.slice(0, -1)))
  return SETTINGS[Object.keys(SETTINGS).find(isLineOf) as keyof Table]
}
