import type { BrowserWindow } from '@brondal/shell/index.ts'
import type { AppServices } from '../session/subject.ts'
import { voiceRecordOf } from './app-voice.ts'
import { hasRecording, keepRecordings } from './recording.ts'

/** The program ends only when people have found a place for what they have recorded. */
export async function keepLastRecording(application: AppServices, window: BrowserWindow): Promise<void> {
  const voice = voiceRecordOf(application)
  if (!hasRecording(voice)) return
  window.show()
  await keepRecordings(voice, window)
}
