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
import { joinAgain, stopAll } from './watch.ts'
import { awaitEverybody, awaitReturned, forgetMissed, miss, watchAgain } from './watch-again.ts'

/** Whoever goes on in another way is back by then. */
const VANISHED_AFTER_MS = 1200

/** Keeps what people watch in step with what is shared, until the returned function is called. */
export function followBroadcasts(): () => void {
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
      const missing = missingIn(state)
      joinAgain(missingIn(before).filter((key) => !missing.includes(key)))
      // Also while others come and go all the time.
      setTimeout(missVanished, VANISHED_AFTER_MS, missing)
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
    forgetRests()
    forgetMissed()
    forgetChoices()
    stopAll()
  }
}

/** What people watch, but for what is shared there. */
function missingIn({ videoBroadcasts }: ClientStore): string[] {
  const shared = new Set(videoBroadcasts.map(broadcastKey))
  return keysOf(({ key }) => !shared.has(key))
}

function missVanished(keys: readonly string[]): void {
  const state = useClientStore.getState()
  const stillMissing = missingIn(state).filter((key) => keys.includes(key))
  miss(stillMissing, state)
}

function showVideo({ clientId, type, stream }: RemoteVideo): void {
  const [track] = stream.getVideoTracks()
  const isShown = ({ broadcast }: WatchTile) => broadcast.clientId === clientId && broadcast.type === type
  // Whoever was seen there before has ended, and nobody else may pass for them.
  const wasThere = (tile: WatchTile) => tile.stream?.getVideoTracks()[0] === track
  useWatching.setState(({ watched }) => ({
    watched: watched.map((tile) => {
      if (isShown(tile)) return { ...tile, stream }
      return wasThere(tile) ? { ...tile, stream: null } : tile
    }),
  }))
}
