import type { Session } from '../session/session.ts'
import type { Place } from './controller/gains.ts'
import { hasVoiceClient, placeEverybody, setClientPlace } from './controller/players.ts'
import { underPrioritySpeakers } from './priority-speakers.ts'
import { heardSession } from './served-tab.ts'
import type { Voice } from './voice.ts'

// Where people are heard. It is known before anybody's first word, whoever comes and whatever begins anew.

/** Who decides where people are heard. They are asked before anybody is introduced. */
export function followPlaces(voice: Voice, placeOf: Voice['placeOf']): void {
  voice.placeOf = placeOf
}

export function placeFor(voice: Voice, session: Session, clientId: number): Place {
  return underPrioritySpeakers(session, clientId, voice.placeOf(session, clientId))
}

/** Of one person on the heard server, or of everybody there. */
export function placesChanged(voice: Voice, clientId?: number): void {
  const { controller } = voice
  const session = heardSession(voice)
  if (!session) return
  if (clientId === undefined) placeEverybody(controller, (id) => placeFor(voice, session, id))
  else if (hasVoiceClient(controller, clientId))
    setClientPlace(controller, clientId, placeFor(voice, session, clientId))
}
