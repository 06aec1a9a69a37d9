import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { type DragEvent, useState } from 'react'
import { CLIENT_DRAG } from '../contacts/client-drag.ts'
import { eventHasTreeMultiSelectModifier } from '../hotkeys/tree-multi-select.ts'
import { useClientStore } from '../store/client-store.ts'
import { isClientTreeNode, parseClientNumericId, resolveParentChannelId } from '../store/walk-tree.ts'

const CHANNEL_DRAG = 'application/x-brondal-channel'

export type DropPosition = 'top' | 'contain' | 'bottom'
const MODES = { top: 'before', contain: 'child', bottom: 'after' } as const

const isDraggableChannelNode = ({ type, id }: TreeNode) => type === 'channel' && id.startsWith('ch-')

export function isDraggableNode(node: TreeNode): boolean {
  return isClientTreeNode(node) ? parseClientNumericId(node.id) !== null : isDraggableChannelNode(node)
}

/** The channel that somebody gets into who is dropped on this row. */
export function resolveDropChannelId(node: TreeNode): string | null {
  if (isClientTreeNode(node)) return resolveParentChannelId(node.parentId)
  return isDraggableChannelNode(node) ? node.id : null
}

/** Where a channel goes that is held over another one's row, by its place within the row from 0 to 1. */
export function channelDragHintFromOffset(offset: number): DropPosition {
  if (offset <= 0.25) return 'top'
  return offset <= 0.75 ? 'contain' : 'bottom'
}

/**
 * Moves people and channels with the mouse. The marks say which row is on its way, and where it would land. Only what
 * was picked up in this very tree can be dropped: on the next server the same ids mean others.
 */
export function useDragAndDrop(nodeAt: (event: DragEvent) => TreeNode | undefined) {
  const [dragged, setDragged] = useState<TreeNode | null>(null)
  const [target, setTarget] = useState<{ id: string; position: DropPosition } | null>(null)

  function stop() {
    setDragged(null)
    setTarget(null)
  }

  function hover(event: DragEvent) {
    const node = nodeAt(event)
    const position = dragged && node && dropPosition(event, dragged, node)
    if (position) {
      event.preventDefault()
      event.dataTransfer.dropEffect = 'move'
    }
    if (node?.id === target?.id && position === target?.position) return
    setTarget(position ? { id: node!.id, position } : null)
  }

  return {
    draggedId: dragged?.id ?? null,
    target,
    handlers: {
      onDragStart(event: DragEvent) {
        const node = nodeAt(event)
        // With the key for several people held, the mouse draws a band.
        if (!node || !isDraggableNode(node) || eventHasTreeMultiSelectModifier(event)) {
          event.preventDefault()
          return
        }
        describeDrag(event.dataTransfer, node)
        setDragged(node)
      },
      onDragEnter: hover,
      onDragOver: hover,
      onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
        if (!currentTarget.contains(relatedTarget as Node | null)) setTarget(null)
      },
      onDrop(event: DragEvent) {
        const node = nodeAt(event)
        const position = dragged && node && dropPosition(event, dragged, node)
        stop()
        if (!position) return
        event.preventDefault()
        drop(dragged, node, position)
      },
      onDragEnd: stop,
    },
  }
}

/** For those outside of the tree who take people or channels. */
function describeDrag(dataTransfer: DataTransfer, node: TreeNode) {
  const { id: nodeId, name } = node
  dataTransfer.effectAllowed = 'copyMove'
  dataTransfer.setData('text/plain', name)
  if (isClientTreeNode(node)) {
    const client = { clientId: parseClientNumericId(nodeId), fromChannelId: resolveDropChannelId(node) }
    dataTransfer.setData(CLIENT_DRAG, JSON.stringify({ ...client, nodeId }))
  } else {
    dataTransfer.setData(CHANNEL_DRAG, JSON.stringify({ channelId: nodeId, nodeId }))
  }
}

/** undefined where the dragged one cannot go, or is already. */
function dropPosition({ currentTarget, clientY, target }: DragEvent, dragged: TreeNode, onto: TreeNode) {
  if (isClientTreeNode(dragged)) {
    const channelId = resolveDropChannelId(onto)
    return channelId && channelId !== resolveDropChannelId(dragged) ? 'contain' : undefined
  }
  if (!isDraggableChannelNode(onto) || onto.id === dragged.id) return undefined
  const row = (target as Element).closest('[role="treeitem"]') ?? currentTarget
  const { top, height } = row.getBoundingClientRect()
  return channelDragHintFromOffset(height ? (clientY - top) / height : 0.5)
}

function drop(dragged: TreeNode, onto: TreeNode, position: DropPosition) {
  const { resolveMoveClientIds, moveClientsToChannel, moveChannelsInTree } = useClientStore.getState()
  if (!isClientTreeNode(dragged)) moveChannelsInTree([dragged.id], onto.id, MODES[position])
  else moveClientsToChannel(resolveMoveClientIds(dragged), resolveDropChannelId(onto)!)
}
