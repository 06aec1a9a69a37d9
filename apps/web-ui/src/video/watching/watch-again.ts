import type { ClientStore } from '../../store/all-subjects.ts'
import { useInfoVideoDock } from '../info-video-dock.ts'
import { isWelcome } from './blocked.ts'
import { broadcastKey } from './broadcasts.ts'
import { uniqueIdOf } from './state.ts'
import { stop, watch } from './watch.ts'

type Missed = { serverId: string | undefined; keys: readonly string[]; view: 'info' | 'video' }

/** By server tab, what people watched until it was out of reach: in another tab or channel, or behind a lost line. */
const missed = new Map<string, Missed>()

/** Ends what nobody here can watch any more. `state` still knows which server that was. */
export function miss(keys: readonly string[], { activeConnectionId, serverInfo }: ClientStore): void {
  if (keys.length === 0 || !activeConnectionId) return
  const serverId = serverInfo?.uniqueId
  const before = missed.get(activeConnectionId)
  const others = before && before.serverId === serverId ? before.keys : []
  const { view } = useInfoVideoDock.getState()
  missed.set(activeConnectionId, { serverId, keys: [...others, ...keys], view })
  stop(keys)
}

/** Shows it to them as soon as it is within reach again. */
export async function watchAgain(state: ClientStore): Promise<void> {
  const { activeConnectionId, connectionState, serverInfo, videoBroadcasts } = state
  const before = missed.get(activeConnectionId ?? '')
  if (!before || connectionState !== 'connected' || serverInfo?.uniqueId !== before.serverId) return
  const back = before.keys
    .flatMap((key) => videoBroadcasts.find((shared) => broadcastKey(shared) === key) ?? [])
    .filter(({ clientId }) => isWelcome(uniqueIdOf(clientId)))
  if (back.length === 0) return
  const isBack = new Set(back.map(broadcastKey))
  missed.set(activeConnectionId!, { ...before, keys: before.keys.filter((key) => !isBack.has(key)) })
  useInfoVideoDock.getState().setView(before.view)
  try {
    for (const broadcast of back) await watch(broadcast)
  } catch (error) {
    console.warn('[channel-video] watching again failed', error)
  }
}

export const forgetMissed = () => missed.clear()
