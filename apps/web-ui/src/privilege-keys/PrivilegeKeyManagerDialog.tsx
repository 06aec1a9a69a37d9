import type { PrivilegeKeyEntry } from '@brondal/shared/privilege-keys/records.ts'
import { useState } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { showPrivilegeKeyContextMenu } from '../menus/small-menus.ts'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { useClientStore, useShownTab } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'
import { Table } from '../table/Table.tsx'
import { useList } from '../table/use-list.ts'
import { copyText } from '../text-input/copy-text.ts'
import { CreateKeyDialog } from './CreateKeyDialog.tsx'
import { KeyActions } from './KeyActions.tsx'
import { KeyDescription } from './KeyDescription.tsx'
import { useKeyColumns } from './use-key-columns.tsx'

/** The keys by which people get a group. */
export function PrivilegeKeyManagerDialog({ onClose }: DialogProps<true>) {
  const t = useT()
  const tab = useShownTab()
  const list = useList(() => tab.ask('connection.listPrivilegeKeys'))
  const serverGroups = useList(() => tab.ask('permissions.listGroups', 'server'))
  const channelGroups = useList(() => tab.ask('permissions.listGroups', 'channel'))
  const columns = useKeyColumns(serverGroups.rows, channelGroups.rows)
  const [selectedToken, setSelectedToken] = useState<string>()
  const [isCreating, setCreating] = useState(false)
  const selected = list.rows.find(({ token }) => token === selectedToken)
  const { pushLocalEvent, showToast } = useClientStore.getState()

  const remove = (token: string) =>
    list.whileBusy(async () => {
      await tab.ask('connection.deletePrivilegeKey', { token })
      showToast(t('privilegeKey.removed'))
      await list.reload()
    })

  async function openMenu({ token }: PrivilegeKeyEntry, x: number, y: number) {
    setSelectedToken(token)
    const chosen = await showPrivilegeKeyContextMenu(x, y)
    if (chosen === 'privilegeKey.delete') await remove(token)
    if (chosen !== 'privilegeKey.copy') return
    if (await copyText(token)) pushLocalEvent(t('privilegeKey.copied'), 'info', tab)
    else list.setError(t('privilegeKey.copyFailed'))
  }

  if (isCreating)
    return (
      <CreateKeyDialog
        groups={serverGroups.rows}
        onCreated={() => list.reload()}
        onClose={() => setCreating(false)}
      />
    )
  return (
    <ModalDialog
      title={t('privilegeKey.title')}
      icon="client-permission_server_groups"
      width={860}
      buttons={
        <>
          <button
            type="button"
            disabled={list.isBusy}
            onClick={() => {
              if (serverGroups.rows.length === 0) serverGroups.reload()
              setCreating(true)
            }}
          >
            {t('queryManage.create')}
          </button>
          <button type="button" disabled={list.isBusy || list.isLoading} onClick={() => list.reload()}>
            {t('common.refresh')}
          </button>
          <button type="button" disabled={list.isBusy || !selected} onClick={() => remove(selected!.token)}>
            {t('common.remove')}
          </button>
        </>
      }
      // Enter in the description leaves the dialog open.
      onConfirm={() => false}
      onClose={() => list.isBusy || onClose()}
    >
      <ErrorMessage>{list.error}</ErrorMessage>
      <div className="table-with-details">
        <Table
          label={t('privilegeKey.title')}
          columns={columns}
          rows={list.rows}
          keyOf={({ token }) => token}
          note={!list.error && t(list.isLoading ? 'common.loading' : 'privilegeKey.empty')}
          isLoading={list.isLoading}
          selected={selectedToken}
          onSelect={({ token }) => setSelectedToken(token)}
          onMenu={openMenu}
        />
        {selected && (
          <div className="table-details">
            <KeyDescription
              key={`${selected.token} ${selected.description}`}
              selected={selected}
              list={list}
            />
            <KeyActions key={`${selected.token} ${list.loads}`} token={selected.token} />
          </div>
        )}
      </div>
    </ModalDialog>
  )
}
