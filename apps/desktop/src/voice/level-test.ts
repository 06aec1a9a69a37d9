import { keptBeside } from '../application/kept.ts'
import { Failure } from '../i18n/failure.ts'
import type { Asker } from '../windows/asker.ts'
import { startMicLevelMonitor, stopMicLevelMonitor } from './controller/microphone-settings.ts'
import { ensureSharedNativeVoice, getSharedNativeVoice } from './shared-voice.ts'
import type { Voice } from './voice.ts'

const testOf = keptBeside((_: Voice) => ({ current: new AbortController() }))

/**
 * Shows people how loud their microphone is, before or after they have chosen it. Only whoever has asked sees it, and it
 * ends with them.
 */
export async function startMicLevelTest(
  voice: Voice,
  { inputDeviceId = '', inputDeviceName = '' },
  { gone, tell }: Pick<Asker, 'gone' | 'tell'>,
): Promise<void> {
  testOf(voice).current.abort()
  const test = new AbortController()
  testOf(voice).current = test
  gone.addEventListener('abort', () => stopMicLevelTest(voice), { signal: test.signal })
  const controller = await ensureSharedNativeVoice(voice, { force: false })
  // Nobody may listen after people have stopped the test.
  if (test.signal.aborted) return
  if (!controller) throw new Failure('settings.audio.micTestUnavailableError')
  const tested = { id: inputDeviceId.trim(), name: inputDeviceName.trim() }
  const chosen = { id: voice.choices.inputDeviceId, name: voice.choices.inputDeviceName }
  await startMicLevelMonitor(controller, tested.id ? tested : chosen, (level) =>
    tell('voice.microphoneLevel', { level }),
  )
}

export function stopMicLevelTest(voice: Voice): void {
  testOf(voice).current.abort()
  const controller = getSharedNativeVoice(voice)
  if (controller) stopMicLevelMonitor(controller)
}
