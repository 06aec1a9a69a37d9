import { Failure } from '../i18n/failure.ts'
import type { Asker } from '../windows/asker.ts'
import type { Voice } from './contract.ts'

/** Shows people how loud their microphone is, before or after they have chosen it. */
export function createLevelTest({ choices, service }: Voice) {
  let current = new AbortController()

  function stopMicLevelTest(): void {
    current.abort()
    service.getSharedNativeVoice()?.stopMicLevelMonitor()
  }

  return {
    stopMicLevelTest,

    /** Only whoever has asked sees it, and it ends with them. */
    async startMicLevelTest(
      { inputDeviceId = '', inputDeviceName = '' } = {},
      { gone, tell }: Pick<Asker, 'gone' | 'tell'>,
    ): Promise<void> {
      current.abort()
      const test = new AbortController()
      current = test
      gone.addEventListener('abort', stopMicLevelTest, { signal: test.signal })
      const controller = await service.ensureSharedNativeVoice({ force: false })
      // Nobody may listen after people have stopped the test.
      if (test.signal.aborted) return
      if (!controller) throw new Failure('settings.audio.micTestUnavailableError')
      const tested = { id: inputDeviceId.trim(), name: inputDeviceName.trim() }
      const chosen = { id: choices.inputDeviceId, name: choices.inputDeviceName }
      await controller.startMicLevelMonitor(tested.id ? tested : chosen, (level) =>
        tell('voice.microphoneLevel', { level }),
      )
    },
  }
}
