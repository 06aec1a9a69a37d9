import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { type HeldTrees, restoreTree, type TreeChange } from '@brondal/shared/channel-tree/tree-event.ts'
import type { EventPayload } from '@brondal/shared/messages/index.ts'
import type { BrondalBridgeApi } from './api.ts'

type TreeEvent = EventPayload<'connection.treeChanged'>

/** Only what has changed comes from the main process: the listener hears whole trees. */
export function onTreeChanged(api: BrondalBridgeApi, listener: (event: TreeEvent) => void): () => void {
  const held: HeldTrees = new Map()
  const asking = new Set<string>()

  /** As soon as the main process hears that this page holds nothing, its next change brings a whole tree. */
  async function askForWhole(connectionId: string) {
    if (asking.has(connectionId)) return
    asking.add(connectionId)
    held.clear()
    api.send('bridge.followTrees')
    try {
      const tree = (await api.invoke('connection.getTree', undefined, connectionId)) as TreeNode[]
      listener({ connectionId, tree })
    } catch (error) {
      console.error(error)
    }
    asking.delete(connectionId)
  }

  const stop = api.on('connection.treeChanged', (change: TreeChange) => {
    const { connectionId } = change
    const tree = restoreTree(held, change)
    if (tree) listener({ connectionId, tree })
    else askForWhole(connectionId)
  })
  api.send('bridge.followTrees')
  return stop
}
