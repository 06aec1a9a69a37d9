import { hasVoiceClient, placeEverybody, setClientPlace } from './controller/players.ts'
import { heardSession } from './served-tab.ts'
import type { Voice } from './voice.ts'

// Where people are heard. It is known before anybody's first word, whoever comes and whatever begins anew.

/** Who decides where people are heard. They are asked before anybody is introduced. */
export function followPlaces(voice: Voice, placeOf: Voice['placeOf']): void {
  voice.placeOf = placeOf
}

/** Of one person on the heard server, or of everybody there. */
export function placesChanged(voice: Voice, clientId?: number): void {
  const { controller, placeOf } = voice
  const session = heardSession(voice)
  if (!session) return
  if (clientId === undefined) placeEverybody(controller, (id) => placeOf(session, id))
  else if (hasVoiceClient(controller, clientId))
    setClientPlace(controller, clientId, placeOf(session, clientId))
}
