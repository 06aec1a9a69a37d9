import type { VideoBroadcastEntry } from '@brondal/shared/video/records.ts'
import { useClientStore } from '../../store/client-store.ts'
import { useInfoVideoDock } from '../info-video-dock.ts'
import { MOST_VIDEOS } from '../rtc/peer.ts'
import { isWelcome } from './blocked.ts'
import { broadcastKey, findOwnClientId, isScreen } from './broadcasts.ts'
import { isWatched, keysOf, uniqueIdOf, useWatching } from './state.ts'
import { isSendingElsewhere, watch } from './watch.ts'

const FIRST_REST_MS = 30_000
const LONGEST_REST_MS = 600_000

/** Cameras that did not come. Each is tried again, after a longer rest each time. */
const rests = new Map<string, { ms: number; isOver: boolean }>()

/**
 * Shows the cameras of the others where the info panel has a place for them. None waits for one that sends nothing. Those
 * without a place rest as well: else they would take each that people free for something else.
 */
export function watchCameras(): void {
  const shared = new Set(useClientStore.getState().videoBroadcasts.map(broadcastKey))
  // Whatever has ended stays in view for a moment, but its place is free.
  const places = MOST_VIDEOS - keysOf(({ key }) => shared.has(key)).length
  missingCameras().forEach((camera, at) => {
    if (at < places) void show(camera)
    else letRest(broadcastKey(camera), FIRST_REST_MS)
  })
}

async function show(camera: VideoBroadcastEntry): Promise<void> {
  const key = broadcastKey(camera)
  try {
    await watch(camera)
    rests.delete(key)
  } catch (error) {
    console.warn('[channel-video] auto-watch camera', key, 'failed', error)
    letRest(key)
  }
}

export function letRest(key: string, longestMs = LONGEST_REST_MS): void {
  const last = rests.get(key)?.ms ?? FIRST_REST_MS / 2
  const rest = { ms: Math.min(last * 2, longestMs), isOver: false }
  rests.set(key, rest)
  setTimeout(() => {
    rest.isOver = true
    watchCameras()
  }, rest.ms)
}

/** On the next server the same key means another camera. */
export const forgetRests = () => rests.clear()

function missingCameras(): VideoBroadcastEntry[] {
  const { videoBroadcasts, connectionState, activeConnectionId, tree } = useClientStore.getState()
  if (videoBroadcasts.length === 0 || connectionState !== 'connected') return []
  if (!useInfoVideoDock.getState().slot || isSendingElsewhere(activeConnectionId)) return []
  const missing = videoBroadcasts.filter((broadcast) => {
    const key = broadcastKey(broadcast)
    const isResting = rests.get(key)?.isOver === false
    return !isScreen(broadcast) && !isWatched(key) && !isResting
  })
  if (missing.length === 0) return []
  const ownId = findOwnClientId(tree)
  // As long as nobody is known to be oneself, one's own camera looks like any other.
  return ownId ? missing.filter(({ clientId }) => clientId !== ownId && opensByItself(clientId)) : []
}

function opensByItself(clientId: number): boolean {
  const uniqueId = uniqueIdOf(clientId)
  return isWelcome(uniqueId) && !useWatching.getState().declined.has(uniqueId)
}
