import { powerMonitor } from '@brondal/shell/index.ts'
import { keptForApplication } from '../application/kept.ts'
import { followNativeLines } from '../logging/log-file.ts'
import type { AppServices } from '../session/subject.ts'
import { broadcast, sendToWindow } from '../windows/broadcast.ts'
import { createNativeVoiceController } from './controller/controller.ts'
import { createVoiceService } from './service.ts'
import { noteNativeVoiceLine } from './statistics/counters.ts'

/** The one voice of the program. It ends while people leave their servers. */
export const voiceOf = keptForApplication((application: AppServices, signal) => {
  const { connection, settingsFolder, windows } = application
  const controller = createNativeVoiceController()
  const voice = createVoiceService({ connection, broadcast, controller, settingsFolder })
  followNativeLines(noteNativeVoiceLine)
  // Where there is no engine, one page plays what all tabs hear.
  voice.playInPage((frames) => sendToWindow(windows.main(), 'voice.framesReceived', frames))
  controller.onRecordingFull(() => sendToWindow(windows.main(), 'voice.recordingFull', undefined))
  // Sound devices do not always wake up with the rest.
  const recover = () => void voice.recoverCaptureAfterMedia()
  powerMonitor.on('resume', recover)
  signal.addEventListener('abort', () => powerMonitor.off('resume', recover))
  application.atEnd(voice.saveRecordings)
  application.atEnd(async () => {
    await voice.endVoiceActivity()
    await controller.shutdown()
  })
  return voice
})
