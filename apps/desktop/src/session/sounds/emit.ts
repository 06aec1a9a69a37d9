import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import { keptForConnection } from '../kept.ts'
import type { Session } from '../session.ts'

const DISCONNECT_SOUND_GAP_MS = 900

const soundsOf = keptForConnection(() => ({ areAllowed: false, disconnectAt: -Infinity }))

/** The pages play each cue with the sound pack in use. */
export function emitSound(session: Session, key: SoundEventKey, { force = false } = {}): void {
  const isDue = session.model.state === 'connected' && soundsOf(session).areAllowed
  if (isDue || force) session.broadcast('connection.soundTriggered', { key })
}

/** Whoever comes to a server is shown everybody there. That is no news. */
export function allowProtocolSounds(session: Session): void {
  soundsOf(session).areAllowed = true
}

export function emitDisconnectSound(session: Session, key: SoundEventKey): void {
  soundsOf(session).disconnectAt = performance.now()
  emitSound(session, key, { force: true })
}

export function emitGenericDisconnectSoundIfNeeded(session: Session): void {
  if (performance.now() - soundsOf(session).disconnectAt < DISCONNECT_SOUND_GAP_MS) return
  emitDisconnectSound(session, 'connection.disconnected')
}
