import type { VideoBroadcastEntry } from '@brondal/shared/video/records.ts'
import { create } from 'zustand'
import type { ServerTab } from '../../store/server-tab.ts'
import { rtcSession } from '../rtc/rtc-session.ts'

/** A broadcast that people watch. */
export type WatchTile = {
  key: string
  broadcast: VideoBroadcastEntry
  tab: ServerTab
  /** null while it is still to come. */
  stream: MediaStream | null
  /** Tells a new try from the one before, whose late results mean nothing any more. */
  attempt: number
}

export type Watching = {
  /** In the order in which people have begun to watch. */
  watched: readonly WatchTile[]
  /** Cameras appear by themselves, but not these: people have closed them. */
  declined: ReadonlySet<string>
  /** Why people don't see what they wanted to. */
  error: string
  /** Whether the pictures are shown where there is no info panel for them. */
  isExpanded: boolean
  /** Whose picture is the large one. */
  spotlightClientId: number | null
  /** By the key of a screen whose sound people don't want to hear. */
  audioMuted: Readonly<Record<string, boolean>>
  /** By client, from 0 to 1. */
  shareVolumes: Readonly<Record<number, number>>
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

/** People have closed these. If they watch one again, they hear it again. */
export function decline(keys: readonly string[]): void {
  const isKept = ([key]: [string, boolean]) => !keys.includes(key)
  useWatching.setState(({ declined, audioMuted }) => ({
    declined: new Set([...declined, ...keys]),
    audioMuted: Object.fromEntries(Object.entries(audioMuted).filter(isKept)),
  }))
}

let nextWatchAttempt = 0

export const createTile = (tile: Omit<WatchTile, 'stream' | 'attempt'>): WatchTile => ({
  ...tile,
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
