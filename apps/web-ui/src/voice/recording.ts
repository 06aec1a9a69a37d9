import { errorText } from '@brondal/shared/errors/error-text.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { t } from '../i18n/language.ts'
import { playSound } from '../sound-packs/play-sound.ts'
import type { GetClientState } from '../store/subject.ts'

export type RecordingStore = {
  /** Begins to record what people hear and say. Once more, and it becomes a file where they want it. */
  toggleWavRecording(): Promise<void>
}

export function createRecording(get: GetClientState): RecordingStore {
  let isBusy = false

  async function start() {
    await brondalInvoke('voice.startRecording')
    playSound('recording.started')
    get().pushLocalEvent(t('recording.started'))
    get().pushLocalEvent(t('voice.recordedAlways'))
  }
  async function stop() {
    const stopping = brondalInvoke('voice.stopRecording')
    // People choose a file before there is an answer.
    playSound('recording.stopped')
    const { empty, path } = await stopping
    if (empty) get().pushLocalEvent(t('recording.empty'), 'warn')
    if (path) get().pushLocalEvent(t('recording.saved', { path }))
  }

  return {
    async toggleWavRecording() {
      // Whoever clicks twice means it once.
      if (isBusy) return
      isBusy = true
      try {
        await (get().voiceState.recording ? stop() : start())
      } catch (error) {
        get().pushLocalEvent(errorText(error), 'error')
      }
      isBusy = false
    },
  }
}
