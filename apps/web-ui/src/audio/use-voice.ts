import type { VoiceState } from '@brondal/shared/voice/records.ts'
import { useCallback, useEffect, useRef, useState } from 'react'
import { askTab, brondalOn } from '../bridge/brondal.ts'
import { listVoiceDevices, type VoiceDeviceList } from './devices.ts'

// For windows whose store follows no server. All of this only reads.

/** How people speak, and by which devices. Null until the main process has answered. */
export function useVoiceState(): VoiceState | null {
  const [state, setState] = useState<VoiceState | null>(null)
  useEffect(() => {
    const unfollow = brondalOn('voice.stateChanged', setState)
    askTab(null)('voice.getState').then(
      // What was told meanwhile is newer.
      (answer) => setState((told) => told ?? answer),
      console.error,
    )
    return unfollow
  }, [])
  return state
}

export type LiveDevices = {
  /** Absent until it is known. */
  list?: VoiceDeviceList
  refresh(): Promise<void>
}

/** The devices that people can choose from, as they come and go. */
export function useVoiceDevices(): LiveDevices {
  const [list, setList] = useState<VoiceDeviceList>()
  const latest = useRef({})
  const refresh = useCallback(async () => {
    const reading = {}
    latest.current = reading
    const read = await listVoiceDevices()
    if (latest.current === reading) setList(read)
  }, [])
  useEffect(() => {
    const closing = new AbortController()
    const readAgain = () => void refresh().catch(console.error)
    readAgain()
    // Which of them tells depends on who plays the voices.
    const unfollow = brondalOn('voice.devicesChanged', readAgain)
    navigator.mediaDevices.addEventListener('devicechange', readAgain, closing)
    return () => {
      unfollow()
      closing.abort()
    }
  }, [refresh])
  return { list, refresh }
}
