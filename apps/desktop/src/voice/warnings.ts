import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { Listeners } from '../connections/handlers.ts'
import { t } from '../i18n/app-locale.ts'
import type { Speaking } from './speaking.ts'

/** Until then it may only be opening. */
const MICROPHONE_OPENS_WITHIN_MS = 1500
const REPEAT_AFTER_MS = 60_000

type Needs = Speaking & { controller: { onRecordingFull: Listeners } }

/** What people have to know while they talk. They read it in the event log of the server that they speak on. */
export function createVoiceWarnings({ controller, service }: Needs) {
  let toldAt = -Infinity
  const warn = (text: TextKey) => service.servedSession()?.service.pushEvent(t(text), 'warn')

  controller.onRecordingFull(() => warn('sounds.recordingFull'))

  function checkMicrophone(reason: string): void {
    if (!controller.isSendEnabled() || controller.isCaptureLive()) return
    console.warn('[voice] native send toggle failed:', reason)
    if (Date.now() - toldAt < REPEAT_AFTER_MS) return
    toldAt = Date.now()
    warn('voice.microphoneMissing')
  }

  return {
    microphoneFailed: (reason: string) =>
      void setTimeout(checkMicrophone, MICROPHONE_OPENS_WITHIN_MS, reason).unref(),
  }
}
