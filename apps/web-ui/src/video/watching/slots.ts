import { useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { useClientStore } from '../../store/client-store.ts'
import {
  broadcastKey,
  findOwnClientId,
  groupBroadcasts,
  slotBroadcasts,
  type VideoSlot,
} from './broadcasts.ts'
import { useWatching, type WatchTile } from './state.ts'

/** For views: what the others in the own channel share, with what was watched until a moment ago. */
export function useVideoSlots(): VideoSlot[] {
  const isConnected = useClientStore((state) => state.connectionState === 'connected')
  const shared = useClientStore((state) => state.videoBroadcasts)
  const ownId = useClientStore(({ videoBroadcasts, tree }) =>
    videoBroadcasts.length > 0 ? findOwnClientId(tree) : 0,
  )
  const watched = useWatching(useShallow((state) => state.watched.map(({ broadcast }) => broadcast)))
  return useMemo(() => {
    if (!isConnected) return []
    const known = new Set(shared.map(broadcastKey))
    const vanished = watched.filter((broadcast) => !known.has(broadcastKey(broadcast)))
    return groupBroadcasts([...shared.filter(({ clientId }) => clientId !== ownId), ...vanished])
  }, [isConnected, shared, ownId, watched])
}

/** For views: whatever of it people watch. */
export function useSlotTiles(slot: VideoSlot): WatchTile[] {
  const keys = slotBroadcasts(slot).map(broadcastKey)
  return useWatching(useShallow(({ watched }) => watched.filter(({ key }) => keys.includes(key))))
}
