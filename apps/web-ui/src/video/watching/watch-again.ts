import type { ClientStore } from '../../store/all-subjects.ts'
import { useInfoVideoDock } from '../info-video-dock.ts'
import { broadcastKey } from './broadcasts.ts'
import { keysOf, useWatching } from './state.ts'
import { stop, watch } from './watch.ts'

type Left = { serverId: string | undefined; keys: readonly string[]; view: 'info' | 'video' }

/** What people watched on the server of a tab when they left it, or its line was lost. */
const left = new Map<string, Left>()

/** Nobody watches where they are not. `before` still knows which server that was. */
export function leaveWithServer(state: ClientStore, before: ClientStore): void {
  const gone = keysOf(({ tab }) => !tab.isShown() || state.connectionState !== 'connected')
  if (gone.length === 0) return
  const { connectionId } = useWatching.getState().watched[0]!.tab
  const { view } = useInfoVideoDock.getState()
  if (connectionId) left.set(connectionId, { serverId: before.serverInfo?.uniqueId, keys: gone, view })
  stop(gone)
}

/** Shows people what they watched when they were last on this server, as soon as it is shared there. */
export async function watchAgain(state: ClientStore): Promise<void> {
  const { activeConnectionId, connectionState, serverInfo, videoBroadcasts } = state
  const before = left.get(activeConnectionId ?? '')
  if (!before || connectionState !== 'connected' || serverInfo?.uniqueId !== before.serverId) return
  const back = before.keys.flatMap(
    (key) => videoBroadcasts.find((shared) => broadcastKey(shared) === key) ?? [],
  )
  if (back.length === 0) return
  left.delete(activeConnectionId!)
  useInfoVideoDock.getState().setView(before.view)
  try {
    for (const broadcast of back) await watch(broadcast)
  } catch (error) {
    console.warn('[channel-video] watching again failed', error)
  }
}

export const forgetLeft = () => left.clear()
