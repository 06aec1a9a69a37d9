import type { VideoBroadcastEntry } from '@brondal/shared/video/records.ts'
import { create } from 'zustand'
import { useClientStore } from '../../store/client-store.ts'
import type { ServerTab } from '../../store/server-tab.ts'
import { uidForClientClid } from '../../store/walk-tree.ts'
import { rtcSession } from '../rtc/rtc-session.ts'
import { isScreen, type VideoSlot } from './broadcasts.ts'

/** A broadcast that people watch. */
export type WatchTile = {
  key: string
  broadcast: VideoBroadcastEntry
  tab: ServerTab
  /** Whose it is. On the next visit, the client id may be somebody else's. */
  uniqueId: string
  /** null while it is still to come. */
  stream: MediaStream | null
  /** Tells a new try from the one before, whose late results mean nothing any more. */
  attempt: number
}

export type Watching = {
  /** In the order in which people have begun to watch. */
  watched: readonly WatchTile[]
  /** By unique id, whose camera does not appear by itself: people have closed it. */
  declined: ReadonlySet<string>
  /** Why people don't see what they wanted to. */
  error: string
  /** Whether the pictures are shown where there is no info panel for them. */
  isExpanded: boolean
  /** Whose picture is the large one. */
  spotlightClientId: number | null
  /** By unique id, whose screen people don't want to hear. */
  audioMuted: Readonly<Record<string, boolean>>
  /** By unique id, how loud people want it, from 0 to 1. */
  shareVolumes: Readonly<Record<string, number>>
}

export const useWatching = create<Watching>()(() => ({
  watched: [],
  declined: new Set(),
  error: '',
  isExpanded: false,
  spotlightClientId: null,
  audioMuted: {},
  shareVolumes: {},
}))

/** The connection for pictures stays for as long as any are watched. */
export function setWatched(watched: readonly WatchTile[]): void {
  rtcSession.remoteWatchCount = watched.length
  useWatching.setState({ watched })
}

/** People have closed what somebody shares. If they watch the screen again, they hear it again. */
export function decline({ clientId, camera, screen }: VideoSlot): void {
  const uniqueId = uniqueIdOf(clientId)
  useWatching.setState(({ declined, audioMuted }) => ({
    declined: camera ? new Set([...declined, uniqueId]) : declined,
    audioMuted: screen ? { ...audioMuted, [uniqueId]: false } : audioMuted,
  }))
}

/** People want to see it, also the next time. */
export function accept({ broadcast, uniqueId }: WatchTile): void {
  if (isScreen(broadcast)) return
  useWatching.setState(({ declined }) => ({ declined: declined.difference(new Set([uniqueId])) }))
}

/** Empty until the tree knows who it is. */
export const uniqueIdOf = (clientId: number): string =>
  uidForClientClid(useClientStore.getState().tree, clientId) ?? ''

let nextWatchAttempt = 0

export const createTile = (tile: Pick<WatchTile, 'key' | 'broadcast' | 'tab'>): WatchTile => ({
  ...tile,
  uniqueId: uniqueIdOf(tile.broadcast.clientId),
  stream: null,
  attempt: ++nextWatchAttempt,
})

/** The tile as it is by now. Undefined once it was stopped, or has begun anew. */
export const currentTile = ({ attempt }: WatchTile): WatchTile | undefined =>
  useWatching.getState().watched.find((tile) => tile.attempt === attempt)

/** What is watched of a kind, by name. */
export const keysOf = (isMeant: (tile: WatchTile) => boolean): string[] =>
  useWatching
    .getState()
    .watched.filter(isMeant)
    .map(({ key }) => key)

export const isWatched = (key: string): boolean =>
  useWatching.getState().watched.some((tile) => tile.key === key)
