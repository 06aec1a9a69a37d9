import { useCallback, useSyncExternalStore } from 'react'
import { readStored, removeStored, writeStored } from '../storage/stored.ts'
import type { Kind, SettingsTable } from './kinds.ts'
import { SETTINGS } from './table.ts'

/** What the subjects remember. They lie above, so that `subjects.ts` enters it here. */
// biome-ignore lint/suspicious/noEmptyInterface: it is only empty as seen from here.
export interface SubjectSettings {}

type Table = typeof SETTINGS & SubjectSettings['all']
/** The keys that a line of the table stands for. */
type KeyOf<Line> = Line extends `${infer Start}*` ? `${Start}${string}` : Line

export type SettingKey = KeyOf<keyof Table>
export type SettingValue<Key extends SettingKey> = {
  [Line in keyof Table]: Key extends KeyOf<Line> ? Table[Line]['byDefault'] : never
}[keyof Table]

const table: SettingsTable = { ...SETTINGS }

/** What the subjects remember. It is there before anybody reads it. */
export function addSettings(settings: SettingsTable): void {
  Object.assign(table, settings)
}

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

const changeEvent = (key: SettingKey): string => kindOf(key).changeEvent ?? key
const tellThisWindow = (key: SettingKey) => window.dispatchEvent(new Event(changeEvent(key)))

export function kindOf(key: SettingKey): Kind<unknown> {
  const isLineOf = (line: string) => line === key || (line.endsWith('*') && key.startsWith(line.slice(0, -1)))
  return table[Object.keys(table).find(isLineOf)!]!
}
