import type { WhisperTarget } from '@brondal/shared/whisper/records.ts'
import { whisperServerKey } from '@brondal/shared/whisper/server-key.ts'
import { keptBeside } from '../../application/kept.ts'
import { t } from '../../i18n/app-locale.ts'
import type { Session } from '../../session/session.ts'
import { findWhispered, rememberPeople, speechAudience } from '../audience.ts'
import { syncNativeSend } from '../send-decision.ts'
import { servedSession } from '../served-tab.ts'
import { broadcastState } from '../state.ts'
import { endPttDelay, releasePtt } from '../talk-mode.ts'
import type { Voice, Whisper } from '../voice.ts'
import { warnOfKeyThatWrites } from '../warnings.ts'
import { noteWhisperEnded, tellMicrophoneMuted, tellNobodyFound, tellNobodyThere } from './notices.ts'

/** People come back after a moment, and a new connection has yet to learn who is there. */
const MISSED_AFTER_MS = 3000
/** Nobody holds a key for so long to write. */
const EXPLAINED_AFTER_MS = 1000

// The whisper that people hold. Until they let go, nobody else hears them: when nobody is there, it reaches nobody.

/** For the next hold. The ids are those of the given tab. */
export function startWhisper(
  voice: Voice,
  target: WhisperTarget,
  session: Session | null = servedSession(voice),
): WhisperTarget {
  const { clientIds = [], channelIds = [] } = target
  voice.whisper.chosen = {
    target,
    people: rememberPeople(session, target),
    targetCount: clientIds.length + channelIds.length,
    connectionId: session?.connectionId,
  }
  broadcastState(voice)
  return target
}

export function setWhisperHeld(voice: Voice, isHeld: boolean): void {
  const { chosen } = voice.whisper
  if (!isHeld) endWhisperHold(voice)
  else if (chosen) beginWhisperHold(voice, chosen)
  else console.warn('[whisper] hold ignored — no whisper target set')
}

/** Without a list, it was begun with a click. */
export function beginWhisperHold(voice: Voice, whisper: Whisper, listId?: string): void {
  const { held, holds } = voice.whisper
  // Pages keep this to themselves once they know of the hold.
  if (!held) explainSilence(voice, whisper)
  // Nobody else hears how it ends.
  endPttDelay(voice)
  holds.delete(listId)
  holds.set(listId, whisper)
  holdLast(voice)
}

/** What else is held goes on. */
export function endWhisperHold(voice: Voice, listId?: string): void {
  const { chosen, holds } = voice.whisper
  if (holds.delete(listId)) noteWhisperEnded(voice)
  else if (listId !== undefined || !chosen) return
  if (listId === undefined) voice.whisper.chosen = null
  holdLast(voice)
}

/** The key of a whisper is down, or up again, whether one has begun or not. */
export function keepFromChannel(voice: Voice, isKeyDown: boolean): void {
  const { whisper, connection } = voice
  if (isKeyDown === (whisper.keyDown !== undefined)) return
  clearTimeout(whisper.keyDown)
  const explain = () => !whisper.held && connection.getTransmitConnectionId() && warnOfKeyThatWrites(voice)
  whisper.keyDown = isKeyDown ? setTimeout(explain, EXPLAINED_AFTER_MS).unref() : undefined
  endPttDelay(voice)
  void syncNativeSend(voice)
}

function holdLast(voice: Voice): void {
  const { whisper } = voice
  const last = [...whisper.holds.values()].at(-1) ?? null
  if (last !== whisper.held) whisper.isRefused = false
  whisper.held = last
  updateWhisperHold(voice)
  broadcastState(voice)
}

/** The hold is another one, or the people on the server are. */
export function updateWhisperHold(voice: Voice): void {
  void syncNativeSend(voice)
  showOwnLamp(voice, voice.whisper.held && speechAudience(voice) ? servedSession(voice) : null)
}

/** Whoever opens the microphone on another server wants to be heard there. */
export function endWhisperElsewhere(voice: Voice): void {
  const whispersIn = voice.whisper.holds.get(undefined)?.connectionId
  const speaksIn = voice.connection.getTransmitConnectionId()
  if (whispersIn && speaksIn && whispersIn !== speaksIn) endWhisperHold(voice)
}

/** The server finds nobody for it. */
export function refuseWhisper(voice: Voice): void {
  voice.whisper.isRefused = true
  updateWhisperHold(voice)
  broadcastState(voice)
  giveUp(voice)
}

const lampOf = keptBeside((_: Voice) => ({
  litOn: null as Session | null,
  missing: undefined as NodeJS.Timeout | undefined,
}))

/** It shows whether there is somebody to hear the whisper. */
function showOwnLamp(voice: Voice, session: Session | null): void {
  const lamp = lampOf(voice)
  const isNews = lamp.litOn !== session
  if (isNews) lamp.litOn?.service.setOwnWhispering(false)
  session?.service.setOwnWhispering(true)
  if (session || !voice.whisper.held) clearTimeout(lamp.missing)
  else if (lamp.litOn) lamp.missing = setTimeout(giveUp, MISSED_AFTER_MS, voice).unref()
  lamp.litOn = session
  if (isNews) broadcastState(voice)
}

/** Nobody holds a key for what was chosen in a menu: it would go on by itself when somebody comes back. */
function giveUp(voice: Voice): void {
  const { held, holds } = voice.whisper
  tellNobodyThere(voice)
  if (held !== holds.get(undefined)) return
  closeMicrophone(voice)
  endWhisperHold(voice)
}

/** Before a whisper ends without people knowing: what they say next would go to the whole channel. */
export function closeMicrophone(voice: Voice): void {
  if (voice.choices.pushToTalk) releasePtt(voice)
  else {
    voice.connection.setActiveInputMuted(true)
    const text = t('whisper.microphoneOff')
    voice.connection.tryActive()?.service.pushEvent(text, 'warn')
    voice.broadcast('voice.warned', { text })
  }
}

/** Says what people have to do before anybody hears the whisper. */
function explainSilence(voice: Voice, whisper: Whisper): void {
  const { connection } = voice
  const isFound = !!findWhispered(voice, whisper)
  const isForShownTab =
    whisper.people.serverKey === whisperServerKey(connection.tryActive()?.model.serverInfo)
  const isMuted = connection.getActiveAudioState().inputMuted
  if ((!isFound && isForShownTab && isMuted) || !connection.getTransmitConnectionId()) {
    servedSession(voice)?.service.emitSound('microphone.muted', { force: true })
    tellMicrophoneMuted(voice)
  } else if (!isFound) tellNobodyFound(voice, whisper.targetCount)
}
