import type { ClientPose } from '@brondal/plugin-host/plugin-context.ts'
import { keptForClients } from '../../session/kept.ts'
import type { ServerTabs } from '../../session/server-tabs.ts'
import type { SpatialVoiceForPlugins } from '../../spatial-voice/spatial-voice.ts'
import { isNamed } from './connections.ts'
import type { PlaceOperations } from './contract.ts'

type Waiting = { pose: ClientPose; owner?: string }

/** Where plugins place people. Only the tab that is heard has places: those of others wait for it. */
export function createPlaces(connection: ServerTabs, spatial: SpatialVoiceForPlugins) {
  const waitingOn = keptForClients<Waiting>()

  function takeOver(owner?: string): void {
    spatial.setPluginLocked(true, owner)
    spatial.setEnabled(true)
  }
  function place(clientId: number, pose: ClientPose, owner?: string): void {
    takeOver(owner)
    spatial.setClientPose(clientId, { y: 0, ...pose })
  }
  const heardSession = () => {
    const tab = connection.getVoiceBindConnectionId()
    return tab ? connection.trySession(tab) : null
  }

  return {
    async setSpatialEnabled(enabled, owner) {
      if (enabled) takeOver(owner)
      else spatial.setPluginLocked(false, owner)
    },
    async setListenerPose(pose, owner) {
      takeOver(owner)
      spatial.setListenerPose({ y: 0, ...pose })
    },
    async setClientPose(clientId, pose, target, owner) {
      if (!isNamed(target)) return place(clientId, pose, owner)
      const session = connection.pluginSession(String(target))
      // Nobody else gets the place of whoever has left.
      if (session.model.clientMap.has(clientId)) waitingOn(session).set(clientId, { pose, owner })
      if (session === heardSession()) place(clientId, pose, owner)
    },
    async clearClientPose(clientId, target) {
      const session = isNamed(target) ? connection.pluginSession(String(target)) : heardSession()
      if (session) waitingOn(session).delete(clientId)
      if (session === heardSession()) spatial.clearClientPose(clientId)
    },
    reapplyDeferredSpatial() {
      const session = heardSession()
      if (!session) return
      for (const [clientId, { pose, owner }] of waitingOn(session)) place(clientId, pose, owner)
    },
    async resetSpatial(owner) {
      spatial.setPluginLocked(false, owner)
      spatial.reset()
    },

    /** Nothing of this plugin waits any more. */
    forgetPlaces(owner: string): void {
      for (const { id } of connection.listConnections().connections) {
        const session = connection.trySession(id)
        if (!session) continue
        const waiting = waitingOn(session)
        for (const [clientId, place] of waiting) if (place.owner === owner) waiting.delete(clientId)
      }
    },
  } satisfies PlaceOperations & { forgetPlaces(owner: string): void }
}
