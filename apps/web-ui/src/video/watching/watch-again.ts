import type { EventPayload } from '@brondal/shared/messages/index.ts'
import type { VideoBroadcastEntry } from '@brondal/shared/video/records.ts'
import type { ClientStore } from '../../store/all-subjects.ts'
import { useClientStore } from '../../store/client-store.ts'
import { useInfoVideoDock } from '../info-video-dock.ts'
import { isWelcome } from './blocked.ts'
import { keysOf, uniqueIdOf, useWatching, type WatchTile } from './state.ts'
import { stop, watch } from './watch.ts'

type MissedBroadcast = Pick<WatchTile, 'broadcast' | 'uniqueId'> & {
  missedAt: number
  /** After a lost line, the server may have other numbers for people and for what they share. */
  isRenumbered?: boolean
}
type Missed = {
  serverId: string | undefined
  broadcasts: readonly MissedBroadcast[]
  view: 'info' | 'video'
}

/** Whatever somebody shares later is something else. */
const GOES_ON_WITHIN_MS = 300_000
/** Strangers come and go all evening. */
const MOST_MISSED = 100

/** By server tab, what people watched until it was out of reach: in another tab or channel, or behind a lost line. */
const missed = new Map<string, Missed>()

/** Ends what nobody here can watch any more. `state` still knows which server that was. */
export function miss(keys: readonly string[], { activeConnectionId, serverInfo }: ClientStore): void {
  if (keys.length === 0 || !activeConnectionId) return
  const serverId = serverInfo?.uniqueId
  const before = missed.get(activeConnectionId)
  const others = before && before.serverId === serverId ? before.broadcasts : []
  const missedAt = performance.now()
  const ended = useWatching
    .getState()
    .watched.filter(({ key }) => keys.includes(key))
    .map(({ broadcast, uniqueId }) => ({ broadcast, uniqueId, missedAt }))
  // Whoever begins anew has ended what they shared before.
  const nameOf = ({ uniqueId, broadcast }: MissedBroadcast) => `${broadcast.type} ${uniqueId}`
  const begunAnew = new Set(ended.map(nameOf))
  const { view } = useInfoVideoDock.getState()
  const broadcasts = [...others.filter((one) => !begunAnew.has(nameOf(one))), ...ended].slice(-MOST_MISSED)
  missed.set(activeConnectionId, { serverId, broadcasts, view })
  stop(keys)
}

/** Whoever comes back after a lost line goes on with what they shared. */
export function awaitReturned(event: EventPayload<'connection.clientReturned'>): void {
  const { connectionId, clientId, uniqueId, formerId } = event
  const isTheirs = ({ tab, broadcast }: WatchTile) =>
    tab.connectionId === connectionId && broadcast.clientId === formerId
  miss(keysOf(isTheirs), useClientStore.getState())
  if (useWatching.getState().spotlightClientId === formerId)
    useWatching.setState({ spotlightClientId: clientId })
  awaitAnew(connectionId, (missed) => missed.uniqueId === uniqueId)
}

/** Our own line was lost. Nobody has told what became of the others. */
export const awaitEverybody = ({ connectionId }: { connectionId: string }): void =>
  awaitAnew(connectionId, () => true)

function awaitAnew(connectionId: string, isMeant: (missed: MissedBroadcast) => boolean): void {
  const before = missed.get(connectionId)
  if (!before) return
  const broadcasts = before.broadcasts.map((one) => (isMeant(one) ? { ...one, isRenumbered: true } : one))
  missed.set(connectionId, { ...before, broadcasts })
  watchAgain(useClientStore.getState())
}

/** Shows it to them as soon as it is within reach again. */
export function watchAgain(state: ClientStore): void {
  const { activeConnectionId, connectionState, serverInfo, videoBroadcasts } = state
  const before = missed.get(activeConnectionId ?? '')
  if (!before || connectionState !== 'connected' || serverInfo?.uniqueId !== before.serverId) return
  const back = before.broadcasts
    .filter(({ uniqueId }) => isWelcome(uniqueId))
    .flatMap((one) => videoBroadcasts.find((shared) => isSame(one, shared)) ?? [])
  if (back.length === 0) return
  const broadcasts = before.broadcasts.filter((one) => !back.some((shared) => isSame(one, shared)))
  missed.set(activeConnectionId!, { ...before, broadcasts })
  useInfoVideoDock.getState().setView(before.view)
  // All at once: the cameras that open by themselves would take their places.
  for (const broadcast of back)
    watch(broadcast).catch((error) => console.warn('[channel-video] watching again failed', error))
}

export const forgetMissed = () => missed.clear()

function isSame(missed: MissedBroadcast, { clientId, type, broadcastId }: VideoBroadcastEntry): boolean {
  const { broadcast, uniqueId, missedAt, isRenumbered } = missed
  if (uniqueIdOf(clientId) !== uniqueId || type !== broadcast.type) return false
  return isRenumbered
    ? performance.now() - missedAt < GOES_ON_WITHIN_MS
    : broadcastId === broadcast.broadcastId
}
