import { describeTreeChange, type HeldTrees } from '@brondal/shared/channel-tree/tree-event.ts'
import type { EventPayload } from '@brondal/shared/messages/index.ts'
import { ipcMain, type WebContents } from '@brondal/shell/index.ts'

/** The trees that each page holds. A tree of thousands of people changes with every word that one of them says. */
const heldByPage = new WeakMap<WebContents, HeldTrees>()

/** A page that starts to listen holds nothing. */
export function followPagesWithTrees(): void {
  ipcMain.on('bridge.followTrees', ({ sender }) => void heldByPage.set(sender, new Map()))
}

/** Tells a page what has changed, if it listens to trees at all. */
export function sendTree(
  contents: WebContents,
  { connectionId, tree }: EventPayload<'connection.treeChanged'>,
): void {
  const held = heldByPage.get(contents)
  if (held) contents.send('connection.treeChanged', describeTreeChange(held, connectionId, tree))
}
