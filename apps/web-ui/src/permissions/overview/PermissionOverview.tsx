import { getEffectivePermissionRowIndexes } from '@brondal/shared/permissions/effective.ts'
import type { PermissionOverviewEntry } from '@brondal/shared/permissions/records.ts'
import { useMemo, useState } from 'react'
import { useT } from '../../i18n/I18nProvider.tsx'
import { useClientStore } from '../../store/client-store.ts'
import { type Column, Table } from '../../table/Table.tsx'
import type { ToolProps } from '../../tool-frame/request.ts'
import { ToolFrame } from '../../tool-frame/ToolFrame.tsx'
import { explainMissingRight, useToolList } from '../../tool-frame/use-tool.ts'
import { flattenChannels } from '../channels.ts'
import { getSourceName, loadOverview, type Overview } from './load-overview.ts'
import './permission-overview.css'

type Row = PermissionOverviewEntry & { key: number; name: string; source: string; isEffective: boolean }

/** Everything that somebody may do in a channel, who says so, and which of several answers counts. */
export function PermissionOverview({ target, onClose }: ToolProps<'permissionOverview'>) {
  const t = useT()
  const [channelId, setChannelId] = useState(target.targetChannelId)
  const [search, setSearch] = useState('')
  const list = useToolList(
    async ({ ask }) => rowsOf(await loadOverview(ask, target.targetDatabaseId, channelId)),
    'common.noResults',
  )
  const needle = search.toLowerCase()
  const shown = list.rows.filter((row) =>
    `${row.name} ${row.value} ${row.source}`.toLowerCase().includes(needle),
  )

  function change(channelId: number) {
    setChannelId(channelId)
    setSearch('')
    const load = async () => rowsOf(await loadOverview(list.ask, target.targetDatabaseId, channelId))
    list.reload(() => explainMissingRight(load()))
  }

  return (
    <ToolFrame
      mode="permissionOverview"
      about={target.targetName}
      width={1000}
      error={list.error}
      // Enter in the search field leaves the overview open.
      onConfirm={() => false}
      onClose={onClose}
    >
      <div className="table-tools">
        <ChannelChoice channelId={channelId} onChange={change} />
        <input
          type="search"
          value={search}
          placeholder={t('adminTools.searchPermissions')}
          aria-label={t('adminTools.searchPermissions')}
          onChange={({ target }) => setSearch(target.value)}
        />
      </div>
      <Table
        label={t('adminTools.permissionOverview')}
        columns={useColumns()}
        rows={shown}
        keyOf={({ key }) => key}
        note={list.note}
        isLoading={list.isLoading}
        rowClass={({ isEffective }) => (isEffective ? 'marked' : undefined)}
      />
    </ToolFrame>
  )
}

function rowsOf(overview: Overview): Row[] {
  const { entries, context, permissions } = overview
  const { tree } = useClientStore.getState()
  const effective = getEffectivePermissionRowIndexes(entries, context)
  return entries.map((entry, key) => ({
    ...entry,
    key,
    name: permissions.get(entry.permissionId) ?? `#${entry.permissionId}`,
    source: getSourceName(entry, overview, tree),
    isEffective: effective.has(key),
  }))
}

function ChannelChoice({ channelId, onChange }: { channelId: number; onChange(channelId: number): void }) {
  const t = useT()
  const [channels] = useState(() => flattenChannels(useClientStore.getState().tree))
  return (
    <select
      aria-label={t('infoPanel.channel')}
      value={channelId}
      onChange={({ target }) => onChange(Number(target.value))}
    >
      {channelId === 0 && <option value={0}>—</option>}
      {channels.map(({ id, name }) => (
        <option key={id} value={id}>
          {name}
        </option>
      ))}
    </select>
  )
}

function useColumns(): Column<Row>[] {
  const t = useT()
  return useMemo(
    () => [
      {
        id: 'permission',
        title: t('adminTools.permission'),
        width: '2.4fr',
        cell: ({ name, granted, isEffective }) => (
          <>
            {name}
            {granted && <span className="tag">{t('adminTools.grant')}</span>}
            {isEffective && <span className="tag effective">{t('adminTools.effective')}</span>}
          </>
        ),
      },
      {
        id: 'value',
        title: t('adminTools.value'),
        width: '7em',
        isNumber: true,
        cell: ({ value }) => value,
      },
      { id: 'source', title: t('adminTools.source'), cell: ({ source }) => source },
      {
        id: 'flags',
        title: t('adminTools.flags'),
        width: '10em',
        cell: ({ negated, skip }) =>
          [negated && t('adminTools.negated'), skip && t('adminTools.skip')].filter(Boolean).join(', ') ||
          '—',
      },
    ],
    [t],
  )
}
