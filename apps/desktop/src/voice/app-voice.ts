import { powerMonitor } from '@brondal/shell/index.ts'
import { createAudioEngine } from '@brondal/voice-engine/engine.ts'
import { keptForApplication } from '../application/kept.ts'
import { followNativeLines } from '../logging/log-file.ts'
import type { AppServices } from '../session/subject.ts'
import { broadcast, sendToWindow } from '../windows/broadcast.ts'
import { endVoiceActivity } from './activity.ts'
import { shutdown } from './controller/lifecycle.ts'
import { recoverCaptureAfterMedia } from './media-recovery.ts'
import { openVoice } from './open-voice.ts'
import { saveRecordings } from './recording.ts'
import { playInPage } from './server/page-voice.ts'
import { createVoiceService } from './service.ts'
import { noteNativeVoiceLine } from './statistics/counters.ts'

/** The one voice of the program. It ends while people leave their servers. */
export const voiceRecordOf = keptForApplication((application: AppServices, signal) => {
  const { connection, settingsFolder, windows } = application
  const voice = openVoice({ connection, broadcast, settingsFolder, engine: createAudioEngine() })
  followNativeLines(noteNativeVoiceLine)
  // Where there is no engine, one page plays what all tabs hear.
  playInPage(voice, (frames) => sendToWindow(windows.main(), 'voice.framesReceived', frames))
  voice.controller.onRecordingFull(() => sendToWindow(windows.main(), 'voice.recordingFull', undefined))
  // Sound devices do not always wake up with the rest.
  const recover = () => void recoverCaptureAfterMedia(voice)
  powerMonitor.on('resume', recover)
  signal.addEventListener('abort', () => powerMonitor.off('resume', recover))
  application.atEnd(() => saveRecordings(voice))
  application.atEnd(async () => {
    await endVoiceActivity()
    await shutdown(voice.controller)
  })
  return voice
})

/** The same for other folders. */
export const voiceOf = keptForApplication((application: AppServices) =>
  createVoiceService(voiceRecordOf(application)),
)
