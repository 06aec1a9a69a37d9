import type { BrowserWindow } from '@brondal/shell/index.ts'
import type { AppServices } from '../session/subject.ts'
import { voiceOf } from './app-voice.ts'

/** People keep a recording that still runs when the program is to end. */
export async function keepLastRecording(application: AppServices, window: BrowserWindow): Promise<void> {
  const voice = voiceOf(application)
  if (!voice.getState().recording) return
  window.show()
  await voice.stopRecording(window)
}
