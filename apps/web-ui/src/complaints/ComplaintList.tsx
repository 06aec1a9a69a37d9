import type { ComplaintEntry } from '@brondal/shared/complaints/records.ts'
import { useState } from 'react'
import { DeleteButton } from '../dialogs/DeleteButton.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { type Column, Table } from '../table/Table.tsx'
import { formatTime, TIME_WIDTH } from '../table/time.ts'
import type { ToolProps } from '../tool-frame/request.ts'
import { ToolFrame } from '../tool-frame/ToolFrame.tsx'
import { useToolList } from '../tool-frame/use-tool.ts'
import './complaints.css'
import { type ComplaintRow, complaintRows, keyOf } from './rows.ts'

/** What people have complained of, about everybody or about one person. */
export function ComplaintList({ target, onClose }: ToolProps<'complaints'>) {
  const t = useT()
  const { targetDatabaseId } = target
  const { ask, change, rows, error, note } = useToolList(
    ({ ask }) => ask('connection.listComplaints', { targetDatabaseId }),
    'adminTools.emptyComplaints',
  )
  const [isGrouped, setGrouped] = useState(false)
  const [selectedKey, setSelectedKey] = useState<string>()
  const selected = rows.find((complaint) => keyOf(complaint) === selectedKey)

  function remove(complaint: ComplaintEntry) {
    const { targetDatabaseId, fromDatabaseId } = complaint
    change(ask('connection.deleteComplaint', { targetDatabaseId, fromDatabaseId }), complaint)
  }

  const columns: Column<ComplaintRow>[] = [
    { id: 'target', title: t('adminTools.target'), cell: ({ targetName }) => targetName },
    { id: 'from', title: t('adminTools.from'), cell: (row) => 'fromName' in row && row.fromName },
    {
      id: 'reason',
      title: t('adminTools.reason'),
      width: '2fr',
      cell: (row) => 'message' in row && row.message.replaceAll('\n', ' · '),
    },
    {
      id: 'time',
      title: t('adminTools.time'),
      width: TIME_WIDTH,
      cell: (row) => 'timestamp' in row && formatTime(row.timestamp),
    },
    {
      id: 'delete',
      title: '',
      width: '40px',
      cell: (row) => 'message' in row && <DeleteButton onDelete={() => remove(row)} />,
    },
  ]

  return (
    <ToolFrame mode="complaints" width={800} error={error} onClose={onClose}>
      <div className="table-tools">
        <label className="check">
          <input type="checkbox" checked={isGrouped} onChange={({ target }) => setGrouped(target.checked)} />
          {t('adminTools.groupByTarget')}
        </label>
        {targetDatabaseId && (
          <button
            type="button"
            disabled={rows.length === 0}
            onClick={() => change(ask('connection.deleteComplaints', { targetDatabaseId }))}
          >
            {t('adminTools.deleteAllComplaints')}
          </button>
        )}
      </div>
      <div className="table-with-details">
        <Table
          label={t('adminTools.complaints')}
          columns={columns}
          rows={complaintRows(rows, isGrouped)}
          keyOf={keyOf}
          note={note}
          rowClass={(row) => ('message' in row ? undefined : 'complaint-target')}
          selected={selectedKey}
          onSelect={(row) => setSelectedKey(keyOf(row))}
        />
        {selected && <p className="whole-text selectable">{selected.message}</p>}
      </div>
    </ToolFrame>
  )
}
