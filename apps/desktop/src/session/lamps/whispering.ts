import type { SessionCore } from '../core.ts'
import { keptForConnection } from '../kept.ts'
import type { SessionModel } from '../model/model.ts'
import { createHeldLamp } from './held-lamp.ts'

const RELEASE_MS = 150

/** Who whispers to us. The own whisper lamp follows the user's own hold. */
const whisperLamp = keptForConnection((session: SessionCore, signal) =>
  createHeldLamp(session, 'whispering', isWhispering, signal),
)

function isWhispering({ nativeVoice }: SessionModel, clientId: number): boolean {
  return !!nativeVoice?.isClientWhispering(clientId)
}

export function applyRemoteWhisperingOn(session: SessionCore, clientId: number): void {
  whisperLamp(session).hold(clientId, { isHeard: true })
}

/** A packet of somebody came: it may belong to a whisper. */
export function noteRemoteWhisperActivity(session: SessionCore, clientId: number): void {
  const isHeard = isWhispering(session.model, clientId)
  const lamp = whisperLamp(session)
  if (isHeard || lamp.isHeld(clientId)) lamp.hold(clientId, { isHeard })
}

export function scheduleWhisperingRelease(
  session: SessionCore,
  clientId: number,
  delayMs = RELEASE_MS,
): void {
  whisperLamp(session).release(clientId, delayMs)
}

export function clearRemoteWhisperingVisual(session: SessionCore, clientId: number): void {
  whisperLamp(session).putOut(clientId)
}
