import { whisperServerKey } from '@brondal/shared/whisper/server-key.ts'
import { useEffect, useRef } from 'react'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { useSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { buildHolds } from './holds.ts'
import { migrateWhisperListTargets } from './stored-lists.ts'

/** Tells the main process the keys of the whisper lists, and whom they reach. It shows nothing. */
export function WhisperHotkeyController() {
  const lists = useSetting('brondal.whisperLists')
  const tree = useClientStore((state) => state.tree)
  const serverKey = useClientStore(({ connectionState, serverInfo }) =>
    connectionState === 'connected' ? whisperServerKey(serverInfo) : '',
  )
  const told = useRef('')

  useEffect(() => {
    migrateWhisperListTargets()
  }, [])
  useEffect(() => {
    const holds = buildHolds(lists, serverKey, tree)
    const telling = JSON.stringify(holds)
    if (telling === told.current || !isServed('voice.configureWhisperHolds')) return
    told.current = telling
    brondalInvoke('voice.configureWhisperHolds', { holds }).catch((error) => {
      told.current = ''
      console.warn('[whisper] configure holds failed', error)
    })
  }, [lists, serverKey, tree])
  return null
}
