import { brondalOn } from '../../bridge/brondal.ts'
import type { ClientStore } from '../../store/all-subjects.ts'
import { useClientStore } from '../../store/client-store.ts'
import { useInfoVideoDock } from '../info-video-dock.ts'
import type { RemoteVideo } from '../rtc/received.ts'
import { rtcSession } from '../rtc/rtc-session.ts'
import { closeBlocked } from './blocked.ts'
import { broadcastKey } from './broadcasts.ts'
import { forgetRests, watchCameras } from './cameras.ts'
import { changeServer, forgetChoices, serverOf } from './choices.ts'
import { createRejoin } from './rejoin.ts'
import { keysOf, useWatching, type WatchTile } from './state.ts'
import { stopAll } from './watch.ts'
import { awaitEverybody, awaitReturned, forgetMissed, miss, watchAgain } from './watch-again.ts'

/** Whoever goes on in another way is back by then. */
const VANISHED_AFTER_MS = 1200

/** Keeps what people watch in step with what is shared, until the returned function is called. */
export function followBroadcasts(): () => void {
  let vanishing: ReturnType<typeof setTimeout> | undefined

  function follow(state: ClientStore, before: ClientStore) {
    miss(
      keysOf(({ tab }) => !tab.isShown() || state.connectionState !== 'connected'),
      before,
    )
    if (serverOf(state) !== serverOf(before)) {
      changeServer(serverOf(before), serverOf(state))
      forgetRests()
    }
    if (state.videoBroadcasts !== before.videoBroadcasts) {
      clearTimeout(vanishing)
      if (vanished().length > 0)
        vanishing = setTimeout(() => miss(vanished(), useClientStore.getState()), VANISHED_AFTER_MS)
    }
    watchAgain(state)
    watchCameras()
  }

  const ends = [
    useClientStore.subscribe(follow),
    // Without it, cameras are watched by choice.
    useInfoVideoDock.subscribe(({ slot }, before) => slot !== before.slot && watchCameras()),
    closeBlocked(),
    brondalOn('connection.clientReturned', awaitReturned),
    brondalOn('media.broadcasterReturned', awaitEverybody),
    rtcSession.onRemoteVideo(showVideo),
    rtcSession.onTransportFailure(createRejoin()),
  ]
  watchCameras()
  return () => {
    for (const end of ends) end()
    clearTimeout(vanishing)
    forgetRests()
    forgetMissed()
    forgetChoices()
    stopAll()
  }
}

function vanished(): string[] {
  const shared = new Set(useClientStore.getState().videoBroadcasts.map(broadcastKey))
  return keysOf(({ key }) => !shared.has(key))
}

function showVideo({ clientId, type, stream }: RemoteVideo): void {
  const isShown = ({ broadcast }: WatchTile) => broadcast.clientId === clientId && broadcast.type === type
  useWatching.setState(({ watched }) => ({
    watched: watched.map((tile) => (isShown(tile) ? { ...tile, stream } : tile)),
  }))
}
