import { t } from '../../i18n/language.ts'
import type { ClientStore } from '../../store/all-subjects.ts'
import { useClientStore } from '../../store/client-store.ts'
import { useInfoVideoDock } from '../info-video-dock.ts'
import type { RemoteVideo } from '../rtc/received.ts'
import { rtcSession } from '../rtc/rtc-session.ts'
import { broadcastKey } from './broadcasts.ts'
import { watchCameras } from './cameras.ts'
import { createTile, currentTile, decline, setWatched, useWatching } from './state.ts'
import { stop, subscribe } from './watch.ts'

/** Whoever goes on in another way is back by then. */
const VANISHED_AFTER_MS = 1200
const REJOIN_MIN_INTERVAL_MS = 30_000

/** Keeps what people watch in step with what is shared, until the returned function is called. */
export function followBroadcasts(): () => void {
  let vanishing: ReturnType<typeof setTimeout> | undefined
  let lastFailureAt = Number.NEGATIVE_INFINITY

  function follow(state: ClientStore, before: ClientStore) {
    if (state.activeConnectionId !== before.activeConnectionId) useWatching.setState({ declined: new Set() })
    stop(keysOf(({ tab }) => !tab.isShown() || state.connectionState !== 'connected'))
    if (state.videoBroadcasts !== before.videoBroadcasts) {
      clearTimeout(vanishing)
      if (vanished().length > 0) vanishing = setTimeout(() => stop(vanished()), VANISHED_AFTER_MS)
    }
    watchCameras()
  }

  async function rejoin({ connectionId }: { connectionId: string | null }) {
    const { watched } = useWatching.getState()
    if (!watched.some(({ tab }) => tab.connectionId === connectionId)) return
    const isSecond = performance.now() - lastFailureAt < REJOIN_MIN_INTERVAL_MS
    lastFailureAt = performance.now()
    if (isSecond) {
      console.warn('[channel-video] transport failed again — stopped watching')
      decline(keysOf(() => true))
      setWatched([])
      useWatching.setState({ error: t('channelVideo.noStream') })
      return
    }
    const tiles = watched.map(createTile)
    setWatched(tiles)
    for (const tile of tiles) {
      if (!currentTile(tile)) continue
      await subscribe(tile).catch((error) =>
        console.warn('[channel-video] re-join', tile.key, 'failed', error),
      )
    }
  }

  const ends = [
    useClientStore.subscribe(follow),
    // Without it, cameras are watched by choice.
    useInfoVideoDock.subscribe(({ slot }, before) => slot !== before.slot && watchCameras()),
    rtcSession.onRemoteVideo(showVideo),
    rtcSession.onTransportFailure(rejoin),
  ]
  watchCameras()
  return () => {
    for (const end of ends) end()
    clearTimeout(vanishing)
    stop(keysOf(() => true))
  }
}

type Tile = ReturnType<typeof useWatching.getState>['watched'][number]
const keysOf = (isMeant: (tile: Tile) => boolean): string[] =>
  useWatching
    .getState()
    .watched.filter(isMeant)
    .map(({ key }) => key)

function vanished(): string[] {
  const shared = new Set(useClientStore.getState().videoBroadcasts.map(broadcastKey))
  return keysOf(({ key }) => !shared.has(key))
}

function showVideo({ clientId, type, stream }: RemoteVideo): void {
  const isShown = ({ broadcast }: Tile) => broadcast.clientId === clientId && broadcast.type === type
  useWatching.setState(({ watched }) => ({
    watched: watched.map((tile) => (isShown(tile) ? { ...tile, stream } : tile)),
  }))
}
