import { useEffect } from 'react'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { useSetting } from '../settings/settings.ts'
import { buildHolds } from './holds.ts'
import { migrateWhisperListTargets } from './stored-lists.ts'

/** Tells the main process the keys of the whisper lists, and whom they reach. It shows nothing. */
export function WhisperHotkeyController() {
  const lists = useSetting('brondal.whisperLists')

  useEffect(() => {
    migrateWhisperListTargets()
  }, [])
  useEffect(() => {
    if (!isServed('voice.configureWhisperHolds')) return
    brondalInvoke('voice.configureWhisperHolds', { holds: buildHolds(lists) }).catch((error) =>
      console.warn('[whisper] configure holds failed', error),
    )
  }, [lists])
  return null
}
