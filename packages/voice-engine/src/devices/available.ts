import { createRequire } from 'node:module'

const require = createRequire(import.meta.url)
let isAvailable: boolean | undefined

/**
 * Whether this system's sound library can be loaded. The answer stays the same until the program ends. Without it the
 * pages play and send voices themselves.
 */
export function isAudioEngineAvailable(): boolean {
  isAvailable ??= canLoadSoundLibrary()
  return isAvailable
}

function canLoadSoundLibrary(): boolean {
  try {
    if (process.platform === 'linux') require('koffi').load('libpulse.so.0')
    else require('decibri')
    return true
  } catch (error) {
    console.warn('[native-voice] no sound library:', error)
    return false
  }
}
