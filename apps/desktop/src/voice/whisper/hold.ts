import type { WhisperTarget } from '@brondal/shared/whisper/records.ts'
import { whisperServerKey } from '@brondal/shared/whisper/server-key.ts'
import type { Session } from '../../session/session.ts'
import type { Speaking } from '../speaking.ts'
import { createWhisperNotices } from './notices.ts'
import { rememberPeople, resolveWhisperHoldTargets, type Whisper } from './people.ts'

/** People come back after a moment, and a new connection has yet to learn who is there. */
const MISSED_AFTER_MS = 3000

/**
 * The whisper that people hold. Until they let go, nobody else hears them: whom it reaches is found anew whenever
 * somebody asks, and when nobody is there, it reaches nobody.
 */
export function createWhisperHold({ connection, broadcast, choices, service }: Speaking) {
  const notices = createWhisperNotices(broadcast)
  /** What a page or a plugin has set for the next hold. */
  let chosen: Whisper | null = null
  /** By the list whose key is held. What was begun with a click has no list. */
  const holds = new Map<string | undefined, Whisper>()
  /** The last one counts. */
  let held: Whisper | null = null
  /** The server finds nobody for it. */
  let isRefused = false
  let lit: Session | null = null
  let missing: NodeJS.Timeout | undefined
  let isMutedHere = isMuted()

  /** In the shown tab. */
  function isMuted(): boolean {
    return connection.getActiveAudioState().inputMuted
  }
  function find({ people }: Whisper) {
    const session = service.servedSession()
    return session && resolveWhisperHoldTargets(session, people)
  }
  function speechAudience() {
    if (!held) return 'channel'
    return isRefused ? null : find(held)
  }

  /** The hold is another one, or the people on the server are. */
  function update(): void {
    void service.syncNativeSend()
    showOwnLamp(held && speechAudience() ? service.servedSession() : null)
  }

  /** It shows whether there is somebody to hear the whisper. */
  function showOwnLamp(session: Session | null): void {
    if (lit !== session) lit?.service.setOwnWhispering(false)
    session?.service.setOwnWhispering(true)
    if (session || !held) clearTimeout(missing)
    else if (lit) missing = setTimeout(giveUp, MISSED_AFTER_MS).unref()
    lit = session
  }

  /** Nobody holds a key for what was chosen in a menu: it would go on by itself when somebody comes back. */
  function giveUp(): void {
    notices.nobodyThere()
    if (held !== holds.get(undefined)) return
    // An open microphone would go on to the whole channel.
    if (choices.pushToTalk) service.releasePtt()
    else connection.setActiveInputMuted(true)
    endWhisperHold()
  }

  /** Says what people have to do before anybody hears the whisper. */
  function explainSilence(whisper: Whisper): void {
    const isFound = !!find(whisper)
    const isForShownTab =
      whisper.people.serverKey === whisperServerKey(connection.tryActive()?.model.serverInfo)
    if ((!isFound && isForShownTab && isMuted()) || !connection.getTransmitConnectionId()) {
      service.servedSession()?.service.emitSound('microphone.muted', { force: true })
      notices.microphoneMuted()
    } else if (!isFound) notices.nobodyFound(whisper.targetCount)
  }

  function beginWhisperHold(whisper: Whisper, listId?: string): void {
    // Pages keep this to themselves once they know of the hold.
    if (!held) explainSilence(whisper)
    // Nobody else hears how it ends.
    service.endPttDelay()
    holds.delete(listId)
    holds.set(listId, whisper)
    holdLast()
  }

  /** What else is held goes on. */
  function endWhisperHold(listId?: string): void {
    if (holds.delete(listId)) notices.whisperEnded()
    else if (listId !== undefined || !chosen) return
    if (listId === undefined) chosen = null
    holdLast()
  }

  function holdLast(): void {
    const last = [...holds.values()].at(-1) ?? null
    if (last !== held) isRefused = false
    held = last
    update()
    service.broadcastState()
  }

  connection.onTreeChanged(() => {
    if (held) update()
  })
  connection.onActiveConnectionChanged(() => {
    isMutedHere = isMuted()
  })
  connection.onAudioStateChanged(() => {
    const isOpened = isMutedHere && !isMuted()
    isMutedHere = isMuted()
    const [whispersIn, speaksIn] = [holds.get(undefined)?.connectionId, connection.getTransmitConnectionId()]
    // Whoever opens the microphone on another server wants to be heard there. A new tab takes it over by itself.
    if (isOpened && whispersIn && speaksIn && whispersIn !== speaksIn) endWhisperHold()
  })
  connection.onSessionConnected(() => {
    if (!held) return
    update()
    service.broadcastState()
  })
  connection.onConnectionRemoved((connectionId) => {
    // Nothing is left on which people could end it.
    if ((holds.get(undefined) ?? chosen)?.connectionId === connectionId) endWhisperHold()
  })
  connection.onWhisperNoTargets(() => {
    if (!held) return
    isRefused = true
    update()
    service.broadcastState()
    giveUp()
  })

  return {
    speechAudience,
    isWhispering: () => held !== null,
    whisperState() {
      const whisper = isRefused ? null : (held ?? chosen)
      const whisperTarget = whisper ? withCurrentIds(whisper.target, find(whisper)) : undefined
      return { whisperTarget, whisperHeld: held !== null }
    },
    beginWhisperHold,
    endWhisperHold,

    /** For the next hold. The ids are those of the given tab. */
    startWhisper(target: WhisperTarget, session: Session | null = service.servedSession()): WhisperTarget {
      const { clientIds = [], channelIds = [] } = target
      chosen = {
        target,
        people: rememberPeople(session, target),
        targetCount: clientIds.length + channelIds.length,
        connectionId: session?.connectionId,
      }
      service.broadcastState()
      return target
    },
    setWhisperHeld(isHeld: boolean): void {
      if (!isHeld) endWhisperHold()
      else if (chosen) beginWhisperHold(chosen)
      else console.warn('[whisper] hold ignored — no whisper target set')
    },
    stopWhisper: () => endWhisperHold(),
  }
}

/** Whoever has come back has another id. */
function withCurrentIds(target: WhisperTarget, found: ReturnType<typeof resolveWhisperHoldTargets>) {
  if (!found) return target
  const ids = found.clientIds.map((id) => `u-${id}`)
  return { ...target, ...found, userId: ids.includes(target.userId) ? target.userId : (ids[0] ?? '') }
}
