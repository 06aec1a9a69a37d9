import type { RecordingResult } from '@brondal/shared/voice/records.ts'
import type { BrowserWindow } from '@brondal/shell/index.ts'
import { Failure } from '../i18n/failure.ts'
import type { Session } from '../session/session.ts'
import { keepRecording } from './keep-recording.ts'
import type { Speaking } from './speaking.ts'

/** The own microphone together with all that people hear, as a file. */
export function createVoiceRecording({ controller, service }: Speaking) {
  /** Where everybody sees that they are recorded. */
  let shownOn: Session | null = null

  function showRecording(): void {
    const session = controller.isWavRecording() ? service.servedSession() : null
    if (session !== shownOn) shownOn?.service.setOwnRecording(false)
    session?.service.setOwnRecording(true)
    shownOn = session
    service.broadcastState()
  }

  return {
    showRecording,

    async startRecording(): Promise<void> {
      const shared = await service.ensureSharedNativeVoice({ force: false })
      if (!shared) throw new Failure('sounds.recordingUnavailable')
      try {
        await shared.startWavRecording()
      } catch (error) {
        throw new Failure('voice.microphoneNotOpened', {}, { cause: error })
      } finally {
        showRecording()
      }
    },

    async stopRecording(window: BrowserWindow): Promise<RecordingResult> {
      const stopping = controller.stopWavRecording()
      showRecording()
      const file = await stopping
      return file ? { empty: false, path: await keepRecording(file, window) } : { empty: true }
    },
  }
}
