import type { Voice } from './contract.ts'

/** Each from the end of the first attempt on. */
const CAPTURE_RECOVER_AFTER_MEDIA_RETRY_MS = [400, 1200, 2800, 5000]

/** Camera and screen share can take the sound devices away. Those that still work are left alone. */
export function createMediaRecovery({ service }: Voice) {
  let planned: NodeJS.Timeout[] = []

  async function recover(): Promise<void> {
    try {
      await service.openChosenDevices()
      await service.syncNativeSend()
    } catch (error) {
      console.warn('[voice] recover-capture-after-media failed', error)
    }
  }

  return {
    async recoverCaptureAfterMedia(): Promise<void> {
      if (!service.getSharedNativeVoice()) return
      const attempts: NodeJS.Timeout[] = []
      for (const timer of planned) clearTimeout(timer)
      planned = attempts
      await recover()
      // A newer call has plans of its own.
      if (planned !== attempts) return
      attempts.push(
        ...CAPTURE_RECOVER_AFTER_MEDIA_RETRY_MS.map((delayMs) => setTimeout(recover, delayMs).unref()),
      )
    },
  }
}
