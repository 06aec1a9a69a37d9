import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { type MouseEvent, type RefObject, useRef } from 'react'
import { eventHasTreeMultiSelectModifier } from '../hotkeys/tree-multi-select.ts'
import { isWritingNow } from '../keyboard/typing.ts'
import { useClientStore } from '../store/client-store.ts'
import { isClientTreeNode, isOwnClient } from '../store/walk-tree.ts'
import { openRow, openRowDetails, selectRow } from './row-actions.ts'

const CLICKS_BELONG_TOGETHER_MS = 400

/** What clicks in the tree do. `nodeAt` tells the row that was hit. */
export function useRowClicks(
  nodeAt: (event: MouseEvent) => TreeNode | undefined,
  tree: {
    isConnected: boolean
    /** Set when a band selection has ended. */
    suppressNextClick: RefObject<boolean>
    toggleCollapsed(node: TreeNode): void
    startRename(node: TreeNode): void
    openMenu(node: TreeNode | undefined, x: number, y: number): void
  },
) {
  const { isConnected, suppressNextClick, toggleCollapsed, startRename, openMenu } = tree
  const sequence = useRef<{ channelId?: string; lastAt: number }>({ lastAt: Number.NEGATIVE_INFINITY })

  return {
    onClick(event: MouseEvent) {
      const node = nodeAt(event)
      if (node && isOnExpander(event)) return toggleCollapsed(node)
      if (!node || node.type === 'spacer') return
      if (suppressNextClick.current) {
        suppressNextClick.current = false
        return
      }
      if (isConnected && isClientTreeNode(node) && eventHasTreeMultiSelectModifier(event)) {
        useClientStore.getState().toggleNodeSelection(node.id)
        return
      }
      if (isConnected && isOwnClient(node) && node.id === useClientStore.getState().selectedNodeId) {
        startRename(node)
        return
      }
      if (node.type === 'channel') {
        const isNew = event.timeStamp - sequence.current.lastAt > CLICKS_BELONG_TOGETHER_MS
        sequence.current = {
          channelId: isNew ? node.id : sequence.current.channelId,
          lastAt: event.timeStamp,
        }
      }
      selectRow(node)
    },

    onDoubleClick(event: MouseEvent) {
      const node = nodeAt(event)
      if (isOnExpander(event)) return
      // The tree may have moved between the two clicks.
      const { channelId = node?.id } = sequence.current
      if (node && (node.type !== 'channel' || node.id === channelId)) openRow(node)
    },

    onMouseDown(event: MouseEvent) {
      const node = nodeAt(event)
      // The browser would start to scroll with the mouse.
      if (event.button === 1 && node && node.type !== 'server') event.preventDefault()
      // Whoever opens a menu or a channel in the middle of a message writes on.
      if ((event.button === 2 || isOnExpander(event)) && isWritingNow()) event.preventDefault()
    },

    onAuxClick(event: MouseEvent) {
      const node = nodeAt(event)
      if (event.button === 1 && isConnected && node) openRowDetails(node)
    },

    onContextMenu(event: MouseEvent) {
      event.preventDefault()
      openMenu(nodeAt(event), event.clientX, event.clientY)
    },
  }
}

export const isOnExpander = ({ target }: { target: EventTarget }) =>
  (target as Element).closest('button.expander') !== null
