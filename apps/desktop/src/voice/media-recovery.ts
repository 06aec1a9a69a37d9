import { keptBeside } from '../application/kept.ts'
import { openChosenDevices } from './apply-settings.ts'
import { syncNativeSend } from './send-decision.ts'
import { getSharedNativeVoice } from './shared-voice.ts'
import type { Voice } from './voice.ts'

/** Each from the end of the first attempt on. */
const CAPTURE_RECOVER_AFTER_MEDIA_RETRY_MS = [400, 1200, 2800, 5000]

const plansOf = keptBeside((_: Voice) => ({ attempts: [] as NodeJS.Timeout[] }))

/** Camera and screen share can take the sound devices away. Those that still work are left alone. */
export async function recoverCaptureAfterMedia(voice: Voice): Promise<void> {
  if (!getSharedNativeVoice(voice)) return
  const plans = plansOf(voice)
  const attempts: NodeJS.Timeout[] = []
  for (const timer of plans.attempts) clearTimeout(timer)
  plans.attempts = attempts
  await recover(voice)
  // A newer call has plans of its own.
  if (plans.attempts !== attempts) return
  attempts.push(
    ...CAPTURE_RECOVER_AFTER_MEDIA_RETRY_MS.map((delayMs) => setTimeout(recover, delayMs, voice).unref()),
  )
}

async function recover(voice: Voice): Promise<void> {
  try {
    await openChosenDevices(voice)
    await syncNativeSend(voice)
  } catch (error) {
    console.warn('[voice] recover-capture-after-media failed', error)
  }
}
