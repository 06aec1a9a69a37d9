import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { type PointerEvent, type ReactNode, type SyntheticEvent, useMemo, useRef, useState } from 'react'
import { normalizeContactUniqueId } from '../contacts/contact.ts'
import { useContactsByUniqueId } from '../contacts/use-contacts.ts'
import { eventHasTreeMultiSelectModifier, installHotkeyKeyTracker } from '../hotkeys/tree-multi-select.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { isWritingNow } from '../keyboard/typing.ts'
import { useClientStore } from '../store/client-store.ts'
import { flattenTree, isOwnClient, parseClientNumericId, treeClientNickname } from '../store/walk-tree.ts'
import { rowsToDraw, useVisibleRows } from '../table/visible-rows.ts'
import { useBandSelection } from './band-selection.ts'
import { isDraggableNode, useDragAndDrop } from './drag-drop.ts'
import { pressTreeKey } from './keyboard.ts'
import { treeClientLabel } from './labels.ts'
import { isOnExpander, useRowClicks } from './mouse.ts'
import { RenameField } from './RenameField.tsx'
import { openRowMenu } from './row-actions.ts'
import { useSteadyRows } from './steady-rows.ts'
import { rowElementId, TreeRow } from './TreeRow.tsx'

installHotkeyKeyTracker()

/**
 * The rows of one server. There may be thousands, so only those in view are in the page, and the tree hears all events
 * for them. The keyboard has a place of its own, which moves without selecting anything.
 */
export function ChannelTree({ isConnected, children }: { isConnected: boolean; children: ReactNode }) {
  const t = useT()
  const tree = useClientStore((state) => state.tree)
  const collapsedIds = useClientStore((state) => state.collapsedTreeNodes)
  const selectedId = useClientStore((state) => state.selectedNodeId)
  const selectedIds = useClientStore((state) => state.selectedNodeIds)
  const clientAudio = useClientStore((state) => state.clientAudio)
  const whisperHeld = useClientStore((state) => state.voiceState.whisperHeld)
  const contacts = useContactsByUniqueId()

  const collapsed = useMemo(() => new Set(collapsedIds), [collapsedIds])
  const rows = useMemo(() => flattenTree(tree, 0, collapsed), [tree, collapsed])
  const indexOf = (id: string | null) => (id === null ? -1 : rows.findIndex(({ node }) => node.id === id))
  const nodeAt = ({ target }: SyntheticEvent): TreeNode | undefined =>
    rows[Number((target as Element).closest<HTMLElement>('[data-row]')?.dataset.row)]?.node

  const [activeId, setActiveId] = useState(selectedId)
  const [followedId, setFollowedId] = useState(selectedId)
  if (selectedId !== followedId) {
    setFollowedId(selectedId)
    setActiveId(selectedId)
  }
  const activeIndex = Math.max(0, indexOf(activeId))
  const activeNode = rows[activeIndex]?.node

  const scroller = useRef<HTMLDivElement>(null)
  const treeElement = useRef<HTMLDivElement>(null)
  const visible = useVisibleRows(scroller)
  useSteadyRows(scroller, rows)
  const band = useBandSelection(scroller, rows)
  const drag = useDragAndDrop(nodeAt)
  const [renamedId, setRenamedId] = useState<string | null>(null)
  /** Whose menu is open. The menu covers part of the row. */
  const [menuOf, setMenuOf] = useState<TreeNode | undefined>()
  /** A click beside the field only ends the renaming. */
  const wasRenaming = useRef(false)
  const clicks = useRowClicks(nodeAt, {
    isConnected,
    suppressNextClick: band.suppressNextClick,
    toggleCollapsed: (node) => setCollapsed(node, !collapsed.has(node.id)),
    startRename: ({ id }) => {
      if (!wasRenaming.current) setRenamedId(id)
    },
    openMenu,
  })

  function setCollapsed(node: TreeNode, isCollapsed: boolean) {
    useClientStore.getState().setTreeNodeCollapsed(node.id, isCollapsed)
    // The row that the keyboard was on may just have gone.
    setActiveId(node.id)
    if (!isWritingNow()) treeElement.current?.focus({ preventScroll: true })
  }

  function openMenu(node: TreeNode | undefined, x: number, y: number) {
    setMenuOf(node)
    openRowMenu(node, x, y).finally(() => setMenuOf((latest) => (latest === node ? undefined : latest)))
  }

  function press(event: PointerEvent) {
    wasRenaming.current = renamedId !== null
    band.suppressNextClick.current = false
    // Keys go on from here, also where they had left a selected row.
    const node = nodeAt(event)
    if (node) setActiveId(node.id)
    if (event.button !== 0 || !isConnected || isOnExpander(event)) return
    if (eventHasTreeMultiSelectModifier(event)) band.start(event)
  }

  function drawRow(index: number) {
    const { node } = rows[index]!
    const isOwn = isOwnClient(node)
    const isMember = selectedIds.includes(node.id)
    return (
      <TreeRow
        key={node.id}
        {...rows[index]!}
        index={index}
        label={treeClientLabel(node, contacts.get(normalizeContactUniqueId(node.meta?.uid)))}
        isCollapsed={collapsed.has(node.id)}
        isSelected={selectedIds.length > 0 ? isMember : node.id === selectedId}
        isMultiSelected={isMember && selectedIds.length > 1}
        isActive={index === activeIndex}
        hasMenu={node.id === menuOf?.id}
        isDraggable={isConnected && node.id !== renamedId && isDraggableNode(node)}
        isDragged={node.id === drag.draggedId}
        dropPosition={drag.target?.id === node.id ? drag.target.position : undefined}
        isLocallyMuted={!isOwn && Boolean(clientAudio[parseClientNumericId(node.id) ?? 0]?.muted)}
        isWhispering={isOwn && whisperHeld === true}
        renameField={
          node.id === renamedId && (
            <RenameField nickname={treeClientNickname(node)} onEnd={() => setRenamedId(null)} />
          )
        }
      />
    )
  }

  return (
    <div className="panel" ref={scroller}>
      {children}
      <div
        ref={treeElement}
        role="tree"
        style={{ height: `calc(${rows.length} * var(--row-height))` }}
        tabIndex={0}
        aria-label={t('channelTree.ariaLabel')}
        aria-multiselectable
        aria-activedescendant={activeNode && rowElementId(activeNode.id)}
        onPointerDown={press}
        onKeyDown={(event) =>
          pressTreeKey(event, {
            scroller,
            rows,
            activeIndex,
            collapsed,
            isConnected,
            goTo: ({ id }) => setActiveId(id),
            startRename: ({ id }) => setRenamedId(id),
            setCollapsed,
            openMenu,
          })
        }
        {...clicks}
        {...drag.handlers}
      >
        {/* Where people are busy stays, however far they scroll. */}
        {rowsToDraw(visible, rows.length, [activeIndex, indexOf(renamedId), indexOf(drag.draggedId)]).map(
          drawRow,
        )}
        {band.box && <div className="band" style={band.box} />}
      </div>
    </div>
  )
}
