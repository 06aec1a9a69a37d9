import { isAudioEngineAvailable } from '@brondal/voice-engine/devices/available.ts'
import { createAudioEngine } from '@brondal/voice-engine/engine.ts'
import { keptBeside } from '../../application/kept.ts'
import { t } from '../../i18n/app-locale.ts'
import type { Session } from '../../session/session.ts'
import { resolveNativeDeviceSelection } from '../devices/resolve.ts'
import type { Voice } from '../voice.ts'

/**
 * When the last microphone goes, the sound server has pages record what the speakers play, and Chromium does not notice.
 * So an engine that opens no device looks after the microphones meanwhile.
 */
const watchOf = keptBeside((_: Voice) => ({
  engine: createAudioEngine(),
  /** The last one that was there, and null for none. */
  lastId: undefined as string | null | undefined,
}))

const isWatchable = () => process.platform === 'linux' && isAudioEngineAvailable()

/** Before the first word: until then, nobody knows where that comes from. */
export function watchPageMicrophone(voice: Voice): void {
  if (!isWatchable()) return
  const { engine } = watchOf(voice)
  if (engine.initialized()) return
  engine.initialize().catch((error) => console.warn('[voice] nobody looks after the microphones:', error))
  engine.watch_devices()
}

/** Whether what a page records comes from there. People are told when it no longer does. */
export function isPageMicrophoneThere(voice: Voice, session: Session): boolean {
  if (!isWatchable()) return true
  const { engine } = watchOf(voice)
  if (!engine.initialized()) return false
  const { inputs, recordsSpeakers = false } = engine.available_devices()
  const { inputDeviceId: id, inputDeviceName: name } = voice.choices
  const { device } = resolveNativeDeviceSelection(inputs, { id, name })
  if (recordsSpeakers) follow(voice, null, session)
  else if (device) follow(voice, device.id, session, device.name)
  return !recordsSpeakers
}

function follow(voice: Voice, id: string | null, { service }: Session, name = ''): void {
  const watch = watchOf(voice)
  const isNews = id !== watch.lastId && (id === null || watch.lastId !== undefined)
  watch.lastId = id
  if (!isNews) return
  if (id === null) service.pushEvent(t('voice.microphoneMissing'), 'warn')
  else service.pushEvent(t('voice.microphoneIs', { device: name }), 'info')
}
