import { keptBeside } from '../application/kept.ts'
import { t } from '../i18n/app-locale.ts'
import { keptForConnection } from '../session/kept.ts'
import type { Session } from '../session/session.ts'
import { devicesInUse } from './controller/restarts.ts'
import { servedSession } from './served-tab.ts'
import type { Voice } from './voice.ts'

// What people have to know while they talk. They read it at once, and later in the event log of the server that they
// speak on.

/** Some headsets have a switch, and people know that they have used it. */
const SILENCE_IS_NEWS_AFTER_MS = 600_000

/** Where they have read that nobody hears them, until they read that somebody does. */
const silencedIn = keptForConnection(() => ({ channelId: null as bigint | null }))
const silenceOf = keptBeside((_: Voice) => ({ toldAt: -Infinity }))

/** To be called while people talk to their channel, and whenever they may. */
export function checkRightToTalk(voice: Voice, session: Session): void {
  const { clientMap, ownChannelId } = session.model
  const { ownClientId, ownClientCanTalk } = session.service
  const silenced = silencedIn(session)
  const channelId = ownClientCanTalk() ? null : ownChannelId
  if (!clientMap.has(ownClientId()) || silenced.channelId === channelId) return
  const hasLeft = channelId === null && silenced.channelId !== ownChannelId
  silenced.channelId = channelId
  // They may still be reading who has put them there.
  if (hasLeft) session.service.pushEvent(t('voice.mayTalk'), 'info')
  else warn(voice, channelId ? t('voice.mayNotTalk', { menu: t('menu.self') }) : t('voice.mayTalk'), session)
}

export function warnOfSilentMicrophone(voice: Voice): void {
  const silence = silenceOf(voice)
  if (performance.now() - silence.toldAt < SILENCE_IS_NEWS_AFTER_MS) return
  silence.toldAt = performance.now()
  warn(voice, t('voice.microphoneSilent', { device: devicesInUse(voice.controller).input?.name }))
}

export const warnOfKeyThatWrites = (voice: Voice) => warn(voice, t('whisper.nobodyHears'))

export const warnOfFullRecording = (voice: Voice) => warn(voice, t('sounds.recordingFull'))

function warn(voice: Voice, text: string, session = servedSession(voice)): void {
  session?.service.pushEvent(text, 'warn')
  if (session) voice.broadcast('voice.warned', { text })
}
