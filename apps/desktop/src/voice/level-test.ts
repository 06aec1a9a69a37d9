import type { EventEmitter } from 'node:events'
import { Failure } from '../i18n/failure.ts'
import type { Voice } from './contract.ts'

/** Shows people how loud their microphone is, before or after they have chosen it. */
export function createLevelTest({ broadcast, choices, service }: Voice) {
  let lastTest = {}
  let leaveWindow = () => {}

  function stopMicLevelTest(): void {
    lastTest = {}
    leaveWindow()
    service.getSharedNativeVoice()?.stopMicLevelMonitor()
  }

  return {
    stopMicLevelTest,

    /** It ends with the window, too: a page that has gone asks for nothing any more. */
    async startMicLevelTest(
      { inputDeviceId = '', inputDeviceName = '' } = {},
      window?: EventEmitter,
    ): Promise<void> {
      const test = {}
      lastTest = test
      leaveWindow()
      window?.once('closed', stopMicLevelTest)
      leaveWindow = () => window?.off('closed', stopMicLevelTest)
      const controller = await service.ensureSharedNativeVoice({ force: false })
      // Nobody may listen after people have stopped the test.
      if (lastTest !== test) return
      if (!controller) throw new Failure('settings.audio.micTestUnavailableError')
      const tested = { id: inputDeviceId.trim(), name: inputDeviceName.trim() }
      const chosen = { id: choices.inputDeviceId, name: choices.inputDeviceName }
      await controller.startMicLevelMonitor(tested.id ? tested : chosen, (level) =>
        broadcast('voice.microphoneLevel', { level }),
      )
    },
  }
}
