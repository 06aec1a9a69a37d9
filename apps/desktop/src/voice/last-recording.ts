import type { BrowserWindow } from '@brondal/shell/index.ts'
import type { AppServices } from '../session/subject.ts'
import { voiceOf } from './app-voice.ts'

/** The program ends only when people have found a place for what they have recorded. */
export async function keepLastRecording(application: AppServices, window: BrowserWindow): Promise<void> {
  const voice = voiceOf(application)
  if (!voice.hasRecording()) return
  window.show()
  await voice.keepRecordings(window)
}
