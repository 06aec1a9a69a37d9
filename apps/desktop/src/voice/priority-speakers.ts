import { keptBeside } from '../application/kept.ts'
import { parseFloatValue } from '../protocol/values.ts'
import type { Session } from '../session/session.ts'
import type { Place } from './controller/gains.ts'

// While a priority speaker talks, all others are quieter, by as much as the server says.

const USUAL_DIMMING_DB = -18
/** As long as voice serves that tab: nobody tells who falls silent meanwhile, or leaves. */
const talkingOn = keptBeside(
  (_: Session) => new Set<number>(),
  ({ model }) => model.nativeVoice ?? model,
)

/** Answers whether others sound different from now on. */
export function notePrioritySpeaker(session: Session, clientId: number, isTalking: boolean): boolean {
  const talking = talkingOn(session)
  const isPriority = session.model.clientProperties.get(clientId)?.client_is_priority_speaker === '1'
  const { size } = talking
  if (isTalking && isPriority) talking.add(clientId)
  else talking.delete(clientId)
  return talking.size !== size
}

export function underPrioritySpeakers(session: Session, clientId: number, place: Place): Place {
  const talking = talkingOn(session)
  if (talking.size === 0 || talking.has(clientId)) return place
  const { virtualserver_priority_speaker_dimm_modificator: told } = session.model.serverProperties
  const decibels = Math.min(0, parseFloatValue(told, USUAL_DIMMING_DB))
  return { ...place, gain: place.gain * 10 ** (decibels / 20) }
}
