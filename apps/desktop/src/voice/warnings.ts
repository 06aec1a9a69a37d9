import type { Listeners } from '../application/listeners.ts'
import { t } from '../i18n/app-locale.ts'
import type { DeviceControls } from './controller/restarts.ts'
import type { Speaking } from './speaking.ts'

/** Some headsets have a switch, and people know that they have used it. */
const SILENCE_IS_NEWS_AFTER_MS = 600_000

type Needs = Speaking & { controller: DeviceControls & { onRecordingFull: Listeners } }

/** What people have to know while they talk. They read it in the event log of the server that they speak on. */
export function createVoiceWarnings({ controller, service }: Needs) {
  const warn = (line: string) => service.servedSession()?.service.pushEvent(line, 'warn')
  let silenceToldAt = -Infinity

  controller.onRecordingFull(() => warn(t('sounds.recordingFull')))
  controller.onMicrophoneSilent(() => {
    if (Date.now() - silenceToldAt < SILENCE_IS_NEWS_AFTER_MS) return
    silenceToldAt = Date.now()
    warn(t('voice.microphoneSilent', { device: controller.devicesInUse().input?.name }))
  })
}
