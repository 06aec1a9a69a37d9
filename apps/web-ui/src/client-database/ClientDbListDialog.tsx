import type { ClientDbEntry } from '@brondal/shared/client-database/records.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { useEffect, useMemo, useRef, useState } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { useClientStore, useShownTab } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'
import { type Column, Table } from '../table/Table.tsx'
import { formatTime, TIME_WIDTH } from '../table/time.ts'
import { useList } from '../table/use-list.ts'
import { copyText } from '../text-input/copy-text.ts'
import { confirmOnActiveTab } from '../text-input/tab-prompt.ts'
import { showPersonMenu } from './menu.ts'

/** Everybody whom the server has ever seen. */
export function ClientDbListDialog({ onClose }: DialogProps<true>) {
  const t = useT()
  const tab = useShownTab()
  const list = useList(() => tab.ask('connection.listClientDb'))
  const [selectedId, setSelectedId] = useState<number>()
  const [pattern, setPattern] = useState('')
  const [byUniqueId, setByUniqueId] = useState(false)
  const columns = useColumns()
  const searchField = useRef<HTMLInputElement>(null)
  useEffect(() => searchField.current!.focus(), [])
  const selected = list.rows.find(({ clientDatabaseId }) => clientDatabaseId === selectedId)

  const { pushLocalEvent, openDialog } = useClientStore.getState()
  const tellFailure = (reason: string) => pushLocalEvent(reason, 'error', tab)

  /** Everybody, while there is nothing to search for. */
  function search() {
    const wanted = pattern.trim()
    setSelectedId(undefined)
    list.reload(
      wanted ? () => tab.ask('connection.findClientDb', { pattern: wanted, byUniqueId }) : undefined,
    )
  }

  async function copy(text: string, copied: TextKey) {
    if (await copyText(text)) pushLocalEvent(t(copied), 'info', tab)
    else tellFailure(t('clientDb.copyFailed'))
  }

  async function remove({ clientDatabaseId, nickname, uniqueId }: ClientDbEntry) {
    const name = nickname || uniqueId || clientDatabaseId
    const question = t('clientDb.confirmDelete', { name })
    if (!(await confirmOnActiveTab({ question, act: t('common.delete') }))) return
    await list.whileBusy(async () => {
      await tab.ask('connection.deleteClientDb', { clientDatabaseId })
      await list.reload()
    }, tellFailure)
  }

  async function openMenu(person: ClientDbEntry, x: number, y: number) {
    setSelectedId(person.clientDatabaseId)
    const { clientDatabaseId, uniqueId, nickname } = person
    const actions = {
      copyUid: () => copy(uniqueId, 'clientDb.copiedUid'),
      copyNickname: () => copy(nickname, 'clientDb.copiedNickname'),
      openPermissions: () =>
        list.whileBusy(
          () => tab.ask('app.openPermissionEditorWindow', { tab: 'client', clientDatabaseId }),
          tellFailure,
        ),
      ban: () => openDialog('banRequest', { uniqueId, nickname: nickname || uniqueId }),
      delete: () => remove(person),
    }
    const chosen = await showPersonMenu(person, x, y)
    if (chosen) await actions[chosen]()
  }

  return (
    <ModalDialog
      title={t('clientDb.title')}
      icon="client-permission_client"
      width={1100}
      buttons={
        <button
          type="button"
          disabled={list.isBusy || !selected}
          onClick={({ currentTarget }) => {
            const { left, bottom } = currentTarget.getBoundingClientRect()
            openMenu(selected!, left, bottom)
          }}
        >
          {t('common.more')}
        </button>
      }
      onConfirm={() => {
        search()
        return false
      }}
      onClose={() => list.isBusy || onClose()}
    >
      <div className="table-tools">
        <label>
          {t('clientDb.searchBy')}{' '}
          <select
            value={String(byUniqueId)}
            onChange={({ target }) => setByUniqueId(target.value === 'true')}
          >
            <option value="false">{t('clientDb.searchNickname')}</option>
            <option value="true">{t('clientDb.searchUniqueId')}</option>
          </select>
        </label>
        <input
          ref={searchField}
          type="search"
          value={pattern}
          placeholder={t(byUniqueId ? 'clientDb.searchUidPlaceholder' : 'clientDb.searchNickPlaceholder')}
          aria-label={t('common.search')}
          onChange={({ target }) => setPattern(target.value)}
        />
        <button type="submit" title={t('common.search')} aria-label={t('common.search')}>
          <SpriteIcon id="client-apply" size={14} />
        </button>
      </div>
      <ErrorMessage>{list.error}</ErrorMessage>
      <Table
        label={t('clientDb.title')}
        columns={columns}
        rows={list.rows}
        keyOf={({ clientDatabaseId }) => clientDatabaseId}
        note={!list.error && t(list.isLoading ? 'common.loading' : 'clientDb.empty')}
        isLoading={list.isLoading}
        selected={selectedId}
        onSelect={({ clientDatabaseId }) => setSelectedId(clientDatabaseId)}
        onMenu={openMenu}
      />
    </ModalDialog>
  )
}

function useColumns(): Column<ClientDbEntry>[] {
  const t = useT()
  return useMemo(
    () => [
      {
        id: 'nickname',
        title: t('clientDb.columnNickname'),
        width: 'minmax(8em, 1fr)',
        cell: ({ nickname }) => nickname || '—',
      },
      {
        id: 'uniqueId',
        title: t('clientDb.columnUniqueId'),
        width: 'minmax(6em, 1fr)',
        cell: ({ uniqueId }) => uniqueId || '—',
      },
      {
        id: 'created',
        title: t('clientDb.columnFirstConnected'),
        width: TIME_WIDTH,
        cell: ({ created }) => formatTime(created),
      },
      {
        id: 'lastConnected',
        title: t('clientDb.columnLastConnected'),
        width: TIME_WIDTH,
        cell: ({ lastConnected }) => formatTime(lastConnected),
      },
      {
        id: 'connections',
        title: t('clientDb.columnTotalConnections'),
        width: '8.5em',
        isNumber: true,
        cell: ({ totalConnections }) => totalConnections,
      },
      { id: 'ip', title: t('clientDb.columnLastIp'), width: '9em', cell: ({ lastIp }) => lastIp || '—' },
    ],
    [t],
  )
}
