/*
 * Remembers which audio backends are wanted for recording and playing, and passes them to the
 * native module while its engine has not started. Until somebody chooses, the platform's defaults
 * hold.
 */
import {
  defaultNativeAudioBackend,
  type NativeAudioBackend,
  nativeAudioBackendToDriverMode,
} from '@brondal/shared/audio/backends.ts'
import type { ConnectionModule } from './connection-module.ts'
import { loadNativeConnection } from './load.ts'

const preferred = {
  capture: defaultNativeAudioBackend(process.platform),
  playback: defaultNativeAudioBackend(process.platform),
}

export function setNativeAudioBackendPreferences(
  capture: NativeAudioBackend,
  playback: NativeAudioBackend,
): void {
  // The choice is stored before the module is loaded, so it is kept even when loading fails, for a
  // later `applyNativeAudioBackendsToModule`.
  Object.assign(preferred, { capture, playback })
  const loaded = loadNativeConnection()
  if (loaded.ok) applyNativeAudioBackendsToModule(loaded.module)
}

/** The engine reads its backends once, when it starts: later changes wait for the next start. */
export function applyNativeAudioBackendsToModule({ audio }: ConnectionModule): void {
  // A module that lacks either setter is left alone entirely.
  if (!audio?.set_capture_backend || !audio.set_playback_backend || audio.initialized()) return
  try {
    audio.set_capture_backend(nativeAudioBackendToDriverMode(preferred.capture))
    audio.set_playback_backend(nativeAudioBackendToDriverMode(preferred.playback))
  } catch (error) {
    console.warn('[native-audio] set backend failed (rebuild natives?)', error)
  }
}
