import { preferNativeVoice } from '@brondal/native-bridge/prefer-native-voice.ts'
import { keptBeside } from '../application/kept.ts'
import type { VoiceController } from './controller/controller.ts'
import { initialize } from './controller/lifecycle.ts'
import { applySettings } from './controller/microphone-settings.ts'
import type { Voice } from './voice.ts'

const SHARED_INIT_RETRY_MS = 2500

const openingOf = keptBeside((_: Voice) => ({
  running: null as Promise<VoiceController | null> | null,
  failedAt: -Infinity,
}))

/** Null before the controller is initialised. Opens nothing. */
export const getSharedNativeVoice = ({ controller }: Voice) =>
  controller.engine.initialized() ? controller : null

/**
 * Opens the one voice controller of the application when somebody first needs it. Null where pages play voices, and after
 * a failure. Not forced, it leaves a failure alone for a while.
 */
export async function ensureSharedNativeVoice(
  voice: Voice,
  { force = true } = {},
): Promise<VoiceController | null> {
  if (!preferNativeVoice()) return null
  const shared = getSharedNativeVoice(voice)
  if (shared) return shared
  const opening = openingOf(voice)
  if (!force && !opening.running && performance.now() - opening.failedAt < SHARED_INIT_RETRY_MS) return null
  opening.running ??= open(voice)
  return opening.running
}

async function open(voice: Voice): Promise<VoiceController | null> {
  const { controller, choices } = voice
  const opening = openingOf(voice)
  try {
    await initialize(controller)
    applySettings(controller, choices)
    console.info('[voice] startup native audio ready')
    return controller
  } catch (error) {
    opening.failedAt = performance.now()
    console.warn('[voice] startup native audio failed', error)
    return null
  } finally {
    opening.running = null
  }
}
