import type { PlaceOperations } from './contract.ts'
import { RIGHT_HERE } from './controller/gains.ts'
import type { Hearing } from './server/hearing.ts'

/** Where people are heard. It is known before anybody's first word, whoever comes and whatever begins anew. */
export function createPlaces({ controller, service }: Hearing): PlaceOperations {
  let placeOf: Parameters<PlaceOperations['followPlaces']>[0] = () => RIGHT_HERE
  const applyPlace: PlaceOperations['applyPlace'] = (session, clientId) =>
    controller.setClientPlace(clientId, placeOf(session, clientId))

  return {
    applyPlace,
    followPlaces(to) {
      placeOf = to
    },
    placesChanged(clientId) {
      const session = service.isServingTab() && service.servedSession()
      if (!session) return
      if (clientId === undefined) controller.placeEverybody((id) => placeOf(session, id))
      else if (controller.hasVoiceClient(clientId)) applyPlace(session, clientId)
    },
  }
}
