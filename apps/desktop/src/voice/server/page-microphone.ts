import type { PersistedAudioPreferences } from '@brondal/shared/audio/records.ts'
import { isAudioEngineAvailable } from '@brondal/voice-engine/devices/available.ts'
import { createAudioEngine } from '@brondal/voice-engine/engine.ts'
import { t } from '../../i18n/app-locale.ts'
import type { Session } from '../../session/session.ts'
import { resolveNativeDeviceSelection } from '../devices/resolve.ts'

/**
 * When the last microphone goes, the sound server has pages record what the speakers play, and Chromium does not notice.
 * So an engine that opens no device looks after the microphones meanwhile.
 */
export function createPageMicrophone(choices: PersistedAudioPreferences) {
  const engine = createAudioEngine()
  const isWatchable = () => process.platform === 'linux' && isAudioEngineAvailable()
  /** The last one that was there, and null for none. */
  let lastId: string | null | undefined

  function follow(id: string | null, { service }: Session, name = ''): void {
    const isNews = id !== lastId && (id === null || lastId !== undefined)
    lastId = id
    if (!isNews) return
    if (id === null) service.pushEvent(t('voice.microphoneMissing'), 'warn')
    else service.pushEvent(t('voice.microphoneIs', { device: name }), 'info')
  }

  return {
    /** Before the first word: until then, nobody knows where that comes from. */
    watch(): void {
      if (!isWatchable() || engine.initialized()) return
      engine.initialize().catch((error) => console.warn('[voice] nobody looks after the microphones:', error))
      engine.watch_devices()
    },
    /** Whether what a page records comes from there. People are told when it no longer does. */
    isThere(session: Session): boolean {
      if (!isWatchable()) return true
      if (!engine.initialized()) return false
      const { inputs, recordsSpeakers = false } = engine.available_devices()
      const { inputDeviceId: id, inputDeviceName: name } = choices
      const { device } = resolveNativeDeviceSelection(inputs, { id, name })
      if (recordsSpeakers) follow(null, session)
      else if (device) follow(device.id, session, device.name)
      return !recordsSpeakers
    },
  }
}
