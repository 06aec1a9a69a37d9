/*
 * Keeps a capture running on the engine and passes its packets on. A failed start is tried again
 * after five seconds, a lost microphone after one, both through the same timer. A run of failures
 * gives one warning and at most one notice, until a start succeeds and hasFailed is cleared.
 */
import { DEFAULT_VOICE_CODEC } from '@brondal/shared/voice/codec.ts'
import { brondalSend } from '../bridge/brondal.ts'
import { t } from '../i18n/language.ts'
import { useClientStore } from '../store/client-store.ts'
import type { CaptureOptions } from './capture.ts'
import type { WebAudioOpusEngine } from './engine.ts'

const TRY_AGAIN_AFTER_MS = 5000
/** By then it is known which microphone takes its place. */
const UNPLUGGED_FOR_MS = 1000

/** Sends what the microphone hears to the main process, until the returned function is called. */
export function keepSpeaking(
  engine: WebAudioOpusEngine,
  options: Omit<CaptureOptions, 'onFrame' | 'onLost'>,
): () => void {
  let isOver = false
  let hasFailed = false
  let nextTry: ReturnType<typeof setTimeout> | undefined

  async function open(): Promise<void> {
    try {
      await engine.startCapture({ ...options, onFrame: send, onLost: () => openIn(UNPLUGGED_FOR_MS) })
      hasFailed = false
    } catch (error) {
      // A start that fails after the stop must not set a new timer, since clearTimeout has already
      // run by then.
      if (isOver) return
      if (!hasFailed) console.warn('[voice] capture failed', error)
      if (!hasFailed && !options.muted)
        useClientStore.getState().pushLocalEvent(t('voice.microphoneMissing'), 'warn')
      hasFailed = true
      openIn(TRY_AGAIN_AFTER_MS)
    }
  }
  function openIn(delayMs: number): void {
    nextTry = setTimeout(open, delayMs)
  }
  void open()

  return () => {
    isOver = true
    clearTimeout(nextTry)
    engine.stopCapture()
  }
}

const send = (packet: Uint8Array) =>
  brondalSend('voice.sendFrame', { codec: DEFAULT_VOICE_CODEC, data: new Uint8Array(packet) })
