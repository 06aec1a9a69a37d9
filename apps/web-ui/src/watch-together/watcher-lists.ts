import type { EventPayload } from '@brondal/shared/messages/index.ts'
import { parseYouTubeVideoId } from '@brondal/shared/watch-together/addresses.ts'
import type { WatchTogetherEvent } from '@brondal/shared/watch-together/records.ts'
import {
  expireWatchTogether,
  reduceWatchTogether,
  type WatcherList,
  withoutPerson,
  withReturned,
} from '@brondal/shared/watch-together/watchers.ts'
import { create } from 'zustand'
import { every } from './punctual.ts'

const SWEEPS_EVERY_MS = 2_000
const NOBODY: WatcherList = []

export type Lists = Readonly<Record<string, WatcherList>>

/** Who plays videos for others, by the server tab where they do. */
export const useWatcherLists = create<Lists>(() => ({}))

export const watchersIn = (lists: Lists, connectionId: string | null): WatcherList =>
  lists[connectionId ?? ''] ?? NOBODY

/** Whose video others can join. */
export const joinable = (list: WatcherList): WatcherList =>
  list.filter(({ videoUrl }) => parseYouTubeVideoId(videoUrl))

let stopSweeping: (() => void) | undefined

/** `connectionId` is where it was said. */
export function hearWatchTogether(
  event: Omit<WatchTogetherEvent, 'timestamp'> & { connectionId: string },
): void {
  const { connectionId } = event
  const lists = useWatcherLists.getState()
  // The time of day may be set while they watch.
  const heard = { ...event, timestamp: performance.now() }
  const list = reduceWatchTogether(watchersIn(lists, connectionId), heard)
  if (list === watchersIn(lists, connectionId)) return
  useWatcherLists.setState({ [connectionId]: list })
  stopSweeping ??= every(SWEEPS_EVERY_MS, sweep)
}

export function hearLeave(event: EventPayload<'connection.clientLeft'>): void {
  const { connectionId, clientId, uniqueId } = event
  change(connectionId, (list) => withoutPerson(list, { clientId, clientUniqueId: uniqueId }))
}

export function hearReturn(event: EventPayload<'connection.clientReturned'>): void {
  const { connectionId, clientId, uniqueId, formerId } = event
  change(connectionId, (list) =>
    withReturned(list, { clientId: formerId, clientUniqueId: uniqueId }, clientId),
  )
}

function change(connectionId: string, next: (list: WatcherList) => WatcherList): void {
  const before = watchersIn(useWatcherLists.getState(), connectionId)
  const list = next(before)
  if (list !== before) useWatcherLists.setState({ [connectionId]: list })
}

/** Behind a lost line they go on, and nobody hears of those on a server that people have left. */
export function followState({ connectionId, state }: EventPayload<'connection.stateChanged'>): void {
  const hasLeft = state === 'disconnected' || state === 'error'
  if (hasLeft && useWatcherLists.getState()[connectionId])
    useWatcherLists.setState({ [connectionId]: NOBODY })
}

const servers = new Map<string, string>()

/** What was played on a tab's last server is not to be had on the next one. */
export function enterServer(event: EventPayload<'connection.serverInfoChanged'>): void {
  const { connectionId, serverInfo } = event
  const last = servers.get(connectionId)
  if (!serverInfo?.uniqueId || serverInfo.uniqueId === last) return
  servers.set(connectionId, serverInfo.uniqueId)
  if (last) useWatcherLists.setState({ [connectionId]: NOBODY })
}

/** Nothing is drawn anew as long as everybody is there. */
function sweep(): void {
  const lists = useWatcherLists.getState()
  const kept = Object.entries(lists)
    .map(([id, list]) => [id, expireWatchTogether(list, performance.now())] as const)
    .filter(([, list]) => list.length > 0)
  const isSame = kept.length === Object.keys(lists).length && kept.every(([id, list]) => list === lists[id])
  if (!isSame) useWatcherLists.setState(Object.fromEntries(kept), true)
  if (kept.length > 0) return
  stopSweeping?.()
  stopSweeping = undefined
}
