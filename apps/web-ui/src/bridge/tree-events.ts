import { type HeldTrees, restoreTree, type TreeChange } from '@brondal/shared/channel-tree/tree-event.ts'
import type { EventPayload } from '@brondal/shared/messages/index.ts'
import type { BrondalBridgeApi } from './brondal.ts'

type TreeEvent = EventPayload<'connection.treeChanged'>

/** Only what has changed comes from the main process: the listener hears whole trees. */
export function onTreeChanged(api: BrondalBridgeApi, listener: (event: TreeEvent) => void): () => void {
  const held: HeldTrees = new Map()
  const stop = api.on('connection.treeChanged', (change: TreeChange) => {
    const tree = restoreTree(held, change)
    if (tree) listener({ connectionId: change.connectionId, tree })
  })
  api.send('bridge.followTrees')
  return stop
}
