import type { RecordingResult } from '@brondal/shared/voice/records.ts'
import type { BrowserWindow } from '@brondal/shell/index.ts'
import { Failure } from '../i18n/failure.ts'
import type { Session } from '../session/session.ts'
import { keepRecording, saveUnasked } from './keep-recording.ts'
import type { Speaking } from './speaking.ts'

/** The own microphone together with all that people hear, as a file. */
export function createVoiceRecording({ controller, service }: Speaking) {
  /** Where everybody sees that they are recorded. */
  let shownOn: Session | null = null
  /** What has ended, until people have found a place for it. */
  const unkept = new Map<Promise<Uint8Array | null>, Promise<RecordingResult>>()

  function showRecording(): void {
    const session = controller.isWavRecording() ? service.servedSession() : null
    if (session !== shownOn) shownOn?.service.setOwnRecording(false)
    session?.service.setOwnRecording(true)
    shownOn = session
    service.broadcastState()
  }

  function stopRecording(window: BrowserWindow): Promise<RecordingResult> {
    const stopping = controller.stopWavRecording()
    showRecording()
    const kept = keep(stopping, window)
    unkept.set(stopping, kept)
    return kept
  }

  async function keep(stopping: Promise<Uint8Array | null>, window: BrowserWindow): Promise<RecordingResult> {
    const file = await stopping
    const path = file ? await keepRecording(file, window) : undefined
    unkept.delete(stopping)
    return { empty: !file, path }
  }

  return {
    showRecording,
    stopRecording,
    hasRecording: () => controller.isWavRecording() || unkept.size > 0,
    /** Asks for a place for the one that runs, and waits until all have theirs. */
    async keepRecordings(window: BrowserWindow): Promise<void> {
      if (controller.isWavRecording()) stopRecording(window)
      await Promise.allSettled(unkept.values())
    },
    /** For an end at which nobody can be asked. */
    async saveRecordings(): Promise<void> {
      for (const stopping of [controller.stopWavRecording(), ...unkept.keys()]) {
        const file = await stopping
        if (file) await saveUnasked(file)
      }
    },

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
  }
}
