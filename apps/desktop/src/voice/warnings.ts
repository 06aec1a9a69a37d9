import type { Listeners } from '../application/listeners.ts'
import { t } from '../i18n/app-locale.ts'
import { keptForConnection } from '../session/kept.ts'
import type { Session } from '../session/session.ts'
import type { Tell } from '../windows/broadcast.ts'
import type { DeviceControls } from './controller/restarts.ts'
import type { Speaking } from './speaking.ts'

/** Some headsets have a switch, and people know that they have used it. */
const SILENCE_IS_NEWS_AFTER_MS = 600_000

type Needs = Speaking & {
  broadcast: Tell
  controller: DeviceControls & { onRecordingFull: Listeners }
}

/**
 * What people have to know while they talk. They read it at once, and later in the event log of the server that they speak
 * on.
 */
export function createVoiceWarnings({ broadcast, controller, service }: Needs) {
  function warn(text: string, session = service.servedSession()): void {
    session?.service.pushEvent(text, 'warn')
    if (session) broadcast('voice.warned', { text })
  }
  /** Where they have read that nobody hears them, until they read that somebody does. */
  const silencedIn = keptForConnection(() => ({ channelId: null as bigint | null }))
  let silenceToldAt = -Infinity

  controller.onRecordingFull(() => warn(t('sounds.recordingFull')))
  controller.onMicrophoneSilent(() => {
    if (Date.now() - silenceToldAt < SILENCE_IS_NEWS_AFTER_MS) return
    silenceToldAt = Date.now()
    warn(t('voice.microphoneSilent', { device: controller.devicesInUse().input?.name }))
  })

  return {
    checkRightToTalk(session: Session): void {
      const { clientMap, ownChannelId } = session.model
      const { ownClientId, ownClientCanTalk } = session.service
      const silenced = silencedIn(session)
      const channelId = ownClientCanTalk() ? null : ownChannelId
      if (!clientMap.has(ownClientId()) || silenced.channelId === channelId) return
      const hasLeft = channelId === null && silenced.channelId !== ownChannelId
      silenced.channelId = channelId
      // They may still be reading who has put them there.
      if (hasLeft) session.service.pushEvent(t('voice.mayTalk'), 'info')
      else warn(channelId ? t('voice.mayNotTalk', { menu: t('menu.self') }) : t('voice.mayTalk'), session)
    },
  }
}
