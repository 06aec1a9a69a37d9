import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { eventMatches } from '@brondal/shared/hotkeys/match.ts'
import type { KeyboardEvent, RefObject } from 'react'
import { resolvePttBinding } from '../hotkeys/stored.ts'
import { readingKey } from '../page/reading-key.ts'
import { useClientStore } from '../store/client-store.ts'
import { isOwnClient, type TreeRowData } from '../store/walk-tree.ts'
import { rowHeightIn, rowsPerPage, scrollToRow } from '../table/visible-rows.ts'
import { openRow, selectRow } from './row-actions.ts'

const MENU_INDENT = 24

/** The row that a key leads to from the one at `index`. undefined for a key that leads nowhere. */
export function rowForKey(
  rows: TreeRowData[],
  index: number,
  key: string,
  rowsPerPage: number,
): number | undefined {
  const last = rows.length - 1
  const within = (wanted: number) => Math.min(last, Math.max(0, wanted))
  const depthOf = (at: number) => rows[at]?.depth ?? 0
  switch (key) {
    case 'ArrowDown':
      return within(index + 1)
    case 'ArrowUp':
      return within(index - 1)
    case 'PageDown':
      return within(index + rowsPerPage)
    case 'PageUp':
      return within(index - rowsPerPage)
    case 'Home':
      return 0
    case 'End':
      return last
    case 'ArrowRight':
      return depthOf(index + 1) > depthOf(index) ? index + 1 : undefined
    case 'ArrowLeft': {
      const parent = rows.findLastIndex(({ depth }, at) => at < index && depth < depthOf(index))
      return parent < 0 ? undefined : parent
    }
  }
}

type Tree = {
  scroller: RefObject<HTMLElement | null>
  rows: TreeRowData[]
  activeIndex: number
  collapsed: ReadonlySet<string>
  isConnected: boolean
  goTo(node: TreeNode): void
  setCollapsed(node: TreeNode, isCollapsed: boolean): void
  startRename(node: TreeNode): void
  openMenu(node: TreeNode, x: number, y: number): void
}

/** Works the tree with keys. They move a place of their own, and select nothing on the way. */
export function pressTreeKey(event: KeyboardEvent, tree: Tree): void {
  const { rows, activeIndex, collapsed, isConnected } = tree
  const scroller = tree.scroller.current!
  const node = rows[activeIndex]?.node
  if (!node || event.altKey || event.metaKey) return
  const { voiceState, toggleNodeSelection } = useClientStore.getState()
  const isTalkKey = voiceState.pushToTalk && eventMatches(resolvePttBinding(), event)
  const hasChildren = Boolean(node.children?.length)
  const isOpen = hasChildren && !collapsed.has(node.id)
  const key = readingKey(event)
  const next = rowForKey(rows, activeIndex, key, rowsPerPage(scroller))

  function openMenuBelow() {
    const { left, top } = scroller.getBoundingClientRect()
    const below = (activeIndex + 1) * rowHeightIn(scroller) - scroller.scrollTop
    tree.openMenu(node!, left + MENU_INDENT, top + below)
  }
  const actions: Record<string, false | (() => void)> = {
    Enter: () => openRow(node),
    ' ': () => {
      if (event.ctrlKey) toggleNodeSelection(node.id)
      else if (!event.repeat) selectRow(node)
    },
    F2: isConnected && isOwnClient(node) && (() => tree.startRename(node)),
    F10: event.shiftKey && openMenuBelow,
    ContextMenu: openMenuBelow,
    ArrowLeft: isOpen && (() => tree.setCollapsed(node, true)),
    ArrowRight: hasChildren && !isOpen && (() => tree.setCollapsed(node, false)),
  }
  function go() {
    tree.goTo(rows[next!]!.node)
    scrollToRow(scroller, next!)
  }
  // Whoever holds a key to talk wants nothing else of it.
  const act = isTalkKey ? () => {} : actions[key] || (next !== undefined && go)
  if (!act) return
  event.preventDefault()
  act()
}
