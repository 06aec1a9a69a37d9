import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { QueryLoginCredentials, QueryLoginEntry } from '@brondal/shared/query-logins/records.ts'
import { useState } from 'react'
import { DeleteButton } from '../dialogs/DeleteButton.tsx'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { useClientStore, useShownTab } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'
import { Table } from '../table/Table.tsx'
import { useList } from '../table/use-list.ts'
import { CreateQueryDialog } from './CreateQueryDialog.tsx'
import { CredentialsDialog } from './CredentialsDialog.tsx'

/** The logins for tools that speak the server's query interface. */
export function QueryManageDialog({ onClose }: DialogProps<true>) {
  const t = useT()
  const tab = useShownTab()
  const list = useList(() => tab.ask('connection.listQueries'))
  const [isCreating, setCreating] = useState(false)
  /** Of the login that has just been created. Its password is nowhere else. */
  const [credentials, setCredentials] = useState<QueryLoginCredentials>()

  async function create(username: string) {
    setCredentials(await tab.ask('connection.createQuery', { username }))
    list.reload()
  }

  async function remove(login: QueryLoginEntry) {
    list.takeAway(login)
    try {
      await tab.ask('connection.deleteQuery', { username: login.username })
    } catch (error) {
      useClientStore.getState().pushLocalEvent(errorText(error), 'error', tab)
    }
    await list.reload()
  }

  if (credentials) return <CredentialsDialog {...credentials} onClose={() => setCredentials(undefined)} />
  if (isCreating) return <CreateQueryDialog onCreate={create} onClose={() => setCreating(false)} />
  return (
    <ModalDialog
      title={t('queryManage.title')}
      icon="client-server_query"
      width={520}
      buttons={
        <>
          <button type="button" onClick={() => setCreating(true)}>
            {t('queryManage.create')}
          </button>
          <button type="button" onClick={() => list.reload()}>
            {t('common.refresh')}
          </button>
        </>
      }
      onClose={onClose}
    >
      <ErrorMessage>{list.error}</ErrorMessage>
      <Table
        label={t('queryManage.title')}
        columns={[
          { id: 'username', title: t('queryManage.usernameLabel'), cell: drawLogin },
          {
            id: 'delete',
            title: '',
            width: '40px',
            cell: (login) => <DeleteButton onDelete={() => remove(login)} />,
          },
        ]}
        rows={list.rows}
        keyOf={({ username }) => username}
        note={!list.error && t(list.isLoading ? 'common.loading' : 'queryManage.empty')}
        isLoading={list.isLoading}
      />
    </ModalDialog>
  )
}

const drawLogin = ({ username, uniqueId }: QueryLoginEntry) => (
  <>
    {username}
    {uniqueId && <small className="muted"> · {uniqueId}</small>}
  </>
)
