import type { VideoBroadcastEntry } from '@brondal/shared/video/records.ts'
import { useClientStore } from '../../store/client-store.ts'
import { useInfoVideoDock } from '../info-video-dock.ts'
import { broadcastKey, findOwnClientId, isScreen } from './broadcasts.ts'
import { decline, isWatched, useWatching } from './state.ts'
import { isSendingElsewhere, watch } from './watch.ts'

let isWatching = false

/** Shows the cameras of the others, one after the other, where the info panel has a place for them. */
export async function watchCameras(): Promise<void> {
  if (isWatching) return
  isWatching = true
  for (let camera = nextCamera(); camera; camera = nextCamera()) {
    const key = broadcastKey(camera)
    try {
      await watch(camera)
    } catch (error) {
      console.warn('[channel-video] auto-watch camera', key, 'failed', error)
      decline([key])
    }
  }
  isWatching = false
}

function nextCamera(): VideoBroadcastEntry | undefined {
  const { videoBroadcasts, connectionState, activeConnectionId, tree } = useClientStore.getState()
  if (videoBroadcasts.length === 0 || connectionState !== 'connected') return undefined
  if (!useInfoVideoDock.getState().slot || isSendingElsewhere(activeConnectionId)) return undefined
  const { declined } = useWatching.getState()
  const missing = videoBroadcasts.filter((broadcast) => {
    const key = broadcastKey(broadcast)
    return !isScreen(broadcast) && !isWatched(key) && !declined.has(key)
  })
  if (missing.length === 0) return undefined
  const ownId = findOwnClientId(tree)
  // As long as nobody is known to be oneself, one's own camera looks like any other.
  return ownId ? missing.find(({ clientId }) => clientId !== ownId) : undefined
}
