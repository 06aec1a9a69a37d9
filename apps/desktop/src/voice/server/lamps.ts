import type { Session } from '../../session/session.ts'
import type { VoiceNews } from '../controller/controller.ts'
import { placesChanged } from '../places.ts'
import { notePrioritySpeaker } from '../priority-speakers.ts'
import type { Voice } from '../voice.ts'

/** Between two words nobody's lamp goes out. */
const TALKING_PAUSE_MS = 200
const OWN_TALKING_PAUSE_MS = 300

/** What people hear, and what others hear of them, shows in the channel tree. */
export function voiceLamps(voice: Voice, session: Session): VoiceNews {
  const { service } = session
  return {
    talking(clientId, isTalking) {
      if (notePrioritySpeaker(session, clientId, isTalking)) placesChanged(voice)
      if (isTalking) service.applyRemoteTalkingOn(clientId)
      else service.scheduleTalkingRelease(clientId, undefined, TALKING_PAUSE_MS)
    },
    whispering(clientId, isWhispering) {
      if (isWhispering) service.applyRemoteWhisperingOn(clientId)
      else service.scheduleWhisperingRelease(clientId)
    },
    ownTalking(isTalking) {
      const clientId = service.ownClientId()
      if (isTalking) service.applyRemoteTalkingOn(clientId)
      else service.scheduleTalkingRelease(clientId, undefined, OWN_TALKING_PAUSE_MS)
    },
  }
}
