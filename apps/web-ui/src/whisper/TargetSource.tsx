import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { useMemo, useState } from 'react'
import { treeClientLabel } from '../channel-tree/labels.ts'
import { normalizeContactUniqueId } from '../contacts/contact.ts'
import { useContactsByUniqueId } from '../contacts/use-contacts.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useClientStore } from '../store/client-store.ts'
import { flattenTree, isClientTreeNode, isOwnClient, treeClientUniqueId } from '../store/walk-tree.ts'
import { type Column, Table } from '../table/Table.tsx'

type Row = { node: TreeNode; depth: number; label: string; isContact: boolean }

const FILTERS = ['all', 'contacts', 'clients', 'channels'] as const
export type TargetFilter = { shown: (typeof FILTERS)[number]; search: string }

const ICONS: Partial<Record<TreeNode['type'], string>> = {
  server: 'client-server_green',
  channel: 'client-channel_green_subscribed',
}

/** Everybody and all channels on the shown server, to be taken into a list. */
export function TargetSource({
  view,
  onView,
  onAdd,
}: {
  view: TargetFilter
  onView(change: Partial<TargetFilter>): void
  /** A channel brings those below it while people hold Shift. */
  onAdd(node: TreeNode, includeSubchannels: boolean): void
}) {
  const t = useT()
  const isConnected = useClientStore(({ connectionState }) => connectionState === 'connected')
  const rows = useRows().filter((row) => isShown(row, view))
  const [selectedId, setSelectedId] = useState<string>()
  const columns = useColumns(onAdd)
  return (
    <section className="whisper-source">
      <div className="table-tools">
        <select
          value={view.shown}
          aria-label={t('common.type')}
          onChange={({ target }) => onView({ shown: target.value as TargetFilter['shown'] })}
        >
          {FILTERS.map((filter) => (
            <option key={filter} value={filter}>
              {t(`whisperLists.filter.${filter}`)}
            </option>
          ))}
        </select>
        <input
          type="search"
          value={view.search}
          placeholder={t('common.search')}
          aria-label={t('common.search')}
          onChange={({ target }) => onView({ search: target.value })}
        />
      </div>
      <Table
        label={t('channelTree.ariaLabel')}
        columns={columns}
        rows={isConnected ? rows : []}
        keyOf={({ node }) => node.id}
        note={t(isConnected ? 'common.noResults' : 'whisperLists.notConnected')}
        selected={selectedId}
        onSelect={({ node }) => setSelectedId(node.id)}
        onOpen={({ node }, { shiftKey }) => onAdd(node, shiftKey)}
      />
    </section>
  )
}

/** The tree as people see it beside the dialog. */
function useRows(): Row[] {
  const tree = useClientStore((state) => state.tree)
  const contacts = useContactsByUniqueId()
  return useMemo(
    () =>
      flattenTree(tree).map(({ node, depth }) => {
        const contact = contacts.get(normalizeContactUniqueId(treeClientUniqueId(node)))
        // The line of a spacer repeats its text without end.
        const label = isClientTreeNode(node) ? treeClientLabel(node, contact) : node.name
        return { node, depth, label, isContact: contact !== undefined }
      }),
    [tree, contacts],
  )
}

function isShown({ node, label, isContact }: Row, { shown, search }: TargetFilter): boolean {
  const wanted = search.trim().toLowerCase()
  if (node.type === 'server') return shown === 'all' && !wanted
  // Spacers only part the others.
  if (!label.toLowerCase().includes(wanted) || node.flags?.includes('spacer')) return false
  if (node.type === 'channel') return shown === 'all' || shown === 'channels'
  if (!isClientTreeNode(node) || isOwnClient(node)) return false
  return shown === 'all' || shown === 'clients' || (shown === 'contacts' && isContact)
}

function useColumns(onAdd: (node: TreeNode, includeSubchannels: boolean) => void): Column<Row>[] {
  const t = useT()
  return useMemo(
    () => [
      {
        id: 'name',
        title: t('common.name'),
        cell: ({ node, depth, label }) => (
          <>
            <span style={{ flex: 'none', width: `min(${12 * depth}px, 50%)` }} />
            <SpriteIcon id={ICONS[node.type] ?? 'client-player_off'} />
            <span className="beside-icon">{label}</span>
          </>
        ),
      },
      {
        id: 'add',
        title: '',
        width: '32px',
        cell: ({ node, label }) =>
          node.type !== 'server' && (
            <button
              type="button"
              className="quiet"
              // With the keyboard, Enter on the row does the same.
              tabIndex={-1}
              aria-label={t('whisper.addTarget', { name: label })}
              onClick={({ shiftKey }) => onAdd(node, shiftKey)}
            >
              +
            </button>
          ),
      },
    ],
    [t, onAdd],
  )
}
