import { isAudioEngineAvailable } from '@brondal/voice-engine/devices/available.ts'
import { type AudioEngine, createAudioEngine } from '@brondal/voice-engine/engine.ts'
import { t } from '../../i18n/app-locale.ts'
import type { Session } from '../../session/session.ts'

/**
 * When the last microphone goes, the sound server has pages record what the speakers play, and Chromium does not notice.
 * So an engine that opens no device looks after the microphones meanwhile, from the first frame on.
 */
export function createPageMicrophone() {
  let engine: AudioEngine | undefined
  let isTold = false

  function watch(): AudioEngine | undefined {
    if (process.platform !== 'linux' || !isAudioEngineAvailable()) return undefined
    const watching = createAudioEngine()
    watching.initialize().catch((error) => console.warn('[voice] nobody looks after the microphones:', error))
    return watching
  }

  return {
    /** Whether what a page records comes from there. People are told when it no longer does. */
    isThere({ service }: Session): boolean {
      engine ??= watch()
      const isMissing = engine?.available_devices().recordsSpeakers ?? false
      if (isMissing && !isTold) service.pushEvent(t('voice.microphoneMissing'), 'warn')
      isTold = isMissing
      return !isMissing
    },
  }
}
