import { readSetting, writeSetting } from '../settings/settings.ts'
import type { StoredWhisperList } from './lists.ts'

export const loadWhisperLists = (): readonly StoredWhisperList[] => readSetting('brondal.whisperLists')

/** Fails when the storage refuses, so that people learn that their lists are not kept. */
export function saveWhisperLists(lists: readonly StoredWhisperList[]): void {
  if (!writeSetting('brondal.whisperLists', lists)) throw new Error('The whisper lists could not be stored')
}
