import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { OfflineMessage, OfflineMessageSummary } from '@brondal/shared/offline-messages/records.ts'
import { useRef, useState } from 'react'
import { DeleteButton } from '../dialogs/DeleteButton.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import { type Column, Table } from '../table/Table.tsx'
import { formatTime, TIME_WIDTH } from '../table/time.ts'
import type { ToolProps } from '../tool-frame/request.ts'
import { ToolFrame } from '../tool-frame/ToolFrame.tsx'
import { useToolList } from '../tool-frame/use-tool.ts'
import './inbox.css'
import { loadInbox } from './subject.ts'

/** What others have written to people while they were away. */
export function Inbox({ onClose }: ToolProps<'inbox'>) {
  const t = useT()
  const { ask, change, rows, error, note, ...list } = useToolList(loadInbox, 'adminTools.emptyInbox')
  const [selectedId, setSelectedId] = useState<string>()
  const [opened, setOpened] = useState<OfflineMessage>()
  const latest = useRef('')

  async function open({ id }: OfflineMessageSummary) {
    setSelectedId(id)
    latest.current = id
    try {
      const message = await ask('connection.getOfflineMessage', { id })
      // People may have opened the next one by now.
      if (latest.current === id) setOpened(message)
      await list.reload()
    } catch (error) {
      list.setError(errorText(error))
    }
  }

  const columns: Column<OfflineMessageSummary>[] = [
    { id: 'from', title: t('adminTools.from'), cell: ({ senderName }) => senderName },
    {
      id: 'subject',
      title: t('adminTools.subject'),
      width: '2fr',
      cell: (message) => (
        <button type="button" className="quiet subject" onClick={() => open(message)}>
          {message.subject}
        </button>
      ),
    },
    {
      id: 'time',
      title: t('adminTools.time'),
      width: TIME_WIDTH,
      cell: ({ timestamp }) => formatTime(timestamp),
    },
    {
      id: 'delete',
      title: '',
      width: '40px',
      cell: (message) => (
        <DeleteButton
          onDelete={() => change(ask('connection.deleteOfflineMessage', { id: message.id }), message)}
        />
      ),
    },
  ]

  return (
    <ToolFrame mode="inbox" width={680} error={error} onClose={onClose}>
      <div className="table-with-details">
        <Table
          label={t('adminTools.inbox')}
          columns={columns}
          rows={rows}
          keyOf={({ id }) => id}
          note={note}
          rowClass={({ read }) => (read ? undefined : 'unread')}
          selected={selectedId}
          onSelect={({ id }) => setSelectedId(id)}
          onOpen={open}
        />
        {opened && <OpenedMessage message={opened} />}
      </div>
    </ToolFrame>
  )
}

function OpenedMessage({
  message: { senderUid: targetUid, senderName: targetName, subject, message },
}: {
  message: OfflineMessage
}) {
  const t = useT()
  const { openDialog } = useClientStore.getState()
  return (
    <article className="opened-message">
      <h2 className="selectable">{subject}</h2>
      <button
        type="button"
        onClick={() => openDialog('adminTool', { mode: 'offlineMessageForm', targetUid, targetName })}
      >
        {t('adminTools.reply')}
      </button>
      <p className="muted selectable">
        {t('adminTools.from')}: <bdi>{targetName}</bdi>
      </p>
      <p className="whole-text selectable">{message}</p>
    </article>
  )
}
