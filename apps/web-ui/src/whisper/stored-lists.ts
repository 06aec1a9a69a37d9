import { readSetting, writeSetting } from '../settings/settings.ts'
import { readStored } from '../storage/stored.ts'
import type { StoredWhisperList } from './lists.ts'

const KEY = 'brondal.whisperLists'

export const loadWhisperLists = (): readonly StoredWhisperList[] => readSetting(KEY)

/** Fails when the storage refuses, so that people learn that their lists are not kept. */
export function saveWhisperLists(lists: readonly StoredWhisperList[]): void {
  if (!writeSetting(KEY, lists)) throw new Error('The whisper lists could not be stored')
}

/** What earlier versions stored gets its ids once, and not another one in each window. */
export function migrateWhisperListTargets(): boolean {
  const lists = loadWhisperLists()
  const isUpToDate = lists.length === 0 || readStored(KEY) === JSON.stringify(lists)
  return !isUpToDate && writeSetting(KEY, lists)
}
