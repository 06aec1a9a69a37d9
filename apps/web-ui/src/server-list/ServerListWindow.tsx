/*
 * Loads the public servers through the bridge and shows them in a table from which people connect.
 * The loaded list passes through `withoutTwins`, then `filterServers`, then `sortServers`, and the
 * result is what the table draws. The filter form edits a draft that reaches the list only when it
 * is submitted. The selection is remembered as an address and looked up among the visible rows.
 * Connecting is left to `connectToServer`, and the window closes only when that answers true.
 */
import type { WeblistServer } from '@brondal/shared/server-list/records.ts'
import { useEffect, useMemo, useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { useEscape } from '../dialogs/escape.ts'
import { useFirstFocus } from '../dialogs/first-focus.ts'
import { useI18n, useT } from '../i18n/I18nProvider.tsx'
import { NicknamePromptHost } from '../identity/NicknamePromptHost.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { WindowTitle } from '../page/WindowTitle.tsx'
import { useClientStore } from '../store/client-store.ts'
import { type Column, Table } from '../table/Table.tsx'
import type { Sort } from '../table/TableHead.tsx'
import { formatTime } from '../table/time.ts'
import { useList } from '../table/use-list.ts'
import { connectToServer } from './connect-to-server.ts'
import { ServerFilters } from './ServerFilters.tsx'
import './server-list.css'
import {
  DEFAULT_FILTERS,
  filterServers,
  serverAddress,
  sortByColumn,
  sortServers,
  withoutTwins,
} from './servers.ts'

/** The public servers. People connect to one, and the window has done its work. */
export function ServerListWindow() {
  // The locale is needed besides the texts, because names and addresses are sorted by its rules.
  const { t, intlLocale } = useI18n()
  const [generatedAt, setGeneratedAt] = useState(0)
  const list = useList(async () => {
    setGeneratedAt(0)
    // An answer without a time counts as made now. The time is in seconds, so the milliseconds are
    // divided: 1,700,000,000,000 becomes 1,700,000,000.
    const { servers, generated_at = Date.now() / 1000 } = await brondalInvoke('serverList.list')
    setGeneratedAt(generated_at)
    return withoutTwins(servers)
  })
  // Two copies of the filters: `draft` follows every change in the form, `filters` is what the
  // rows are computed from. With a single one the list would change while people are still typing.
  const [draft, setDraft] = useState(DEFAULT_FILTERS)
  const [filters, setFilters] = useState(DEFAULT_FILTERS)
  const [sort, setSort] = useState<Sort>({ column: 'clients', isDescending: true })
  // An address and not the server itself, since a reload brings new objects and would lose the
  // selection.
  const [selectedAddress, setSelectedAddress] = useState<string>()
  const columns = useColumns()

  // The arrow keys choose a server at once.
  useFirstFocus('[role="grid"]')

  // The store has to know who people are, and which server they are on.
  useEffect(() => {
    // If this fails the error is dropped, and the list can still be loaded and shown.
    useClientStore
      .getState()
      .bootstrap()
      .catch(() => {})
  }, [])

  // Filtering comes first, so that only the remaining servers are sorted. Neither step changes
  // `list.rows`, so different filters can start from the full list again.
  const rows = useMemo(
    () => sortServers(filterServers(list.rows, filters), sort, intlLocale),
    [list.rows, filters, sort, intlLocale],
  )
  // A selected server that the filters hide is not found here, which disables the connect button.
  // Its address is kept, so it is selected again once the filters let it through.
  const selected = rows.find((server) => serverAddress(server) === selectedAddress)
  const isConnecting = useClientStore((state) => state.connectionState === 'connecting')
  const isBusy = list.isBusy || isConnecting
  // Escape closes the window only while nothing is being loaded or connected.
  useEscape(() => isBusy || window.close())

  function connect(server: WeblistServer) {
    // Opening a row in the table gets here without the connect button, so its `disabled` does not
    // help. This check prevents a second attempt during the first.
    if (isBusy) return
    list.whileBusy(async () => {
      // False means that people backed out of a question, and the window stays. When connecting
      // throws, closing is skipped too, and the list shows the error.
      if (await connectToServer(server)) window.close()
    })
  }

  return (
    <main className="server-list">
      <WindowTitle>{t('serverList.windowTitle')}</WindowTitle>
      <ErrorMessage>{list.error}</ErrorMessage>
      <Table
        label={t('serverList.ariaLabel')}
        columns={columns}
        rows={rows}
        keyOf={serverAddress}
        note={!list.error && t(list.isLoading ? 'serverList.loading' : 'serverList.empty')}
        isLoading={list.isLoading}
        selected={selectedAddress}
        onSelect={(server) => setSelectedAddress(serverAddress(server))}
        onOpen={connect}
        sort={sort}
        onSort={(column) => setSort(sortByColumn(sort, column))}
      />
      <form
        noValidate
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and load the page anew.
          event.preventDefault()
          setFilters(draft)
        }}
      >
        <ServerFilters filters={draft} onChange={(changes) => setDraft({ ...draft, ...changes })} />
        <button type="submit">{t('serverList.applyFilters')}</button>
      </form>
      <footer>
        <button type="button" disabled={list.isLoading || isBusy} onClick={() => list.reload()}>
          {t('serverList.reload')}
        </button>
        <button type="button" onClick={() => brondalInvoke('app.openCommunityPage').catch(() => {})}>
          FAQ
        </button>
        <p className="muted" role="status">
          {list.isLoading
            ? t('serverList.updating')
            : t('serverList.status', {
                shown: rows.length,
                total: list.rows.length,
                updated: formatTime(generatedAt),
              })}
        </p>
        <button type="button" disabled={isBusy} onClick={() => window.close()}>
          {t('common.close')}
        </button>
        <button
          type="button"
          className="primary"
          disabled={isBusy || !selected}
          onClick={() => connect(selected!)}
        >
          {t(isConnecting ? 'serverList.connecting' : 'serverList.connect')}
        </button>
      </footer>
      <NicknamePromptHost />
    </main>
  )
}

function useColumns(): Column<WeblistServer>[] {
  const t = useT()
  // The titles and cells contain translated texts, so the columns are built again only when `t`
  // changes. Their ids have to match the cases of `comparisonBy` in servers.ts: sorting by an
  // unknown id would find no function to compare with.
  return useMemo(() => {
    const yesOrNo = (is: boolean) => t(is ? 'common.yes' : 'common.no')
    return [
      {
        id: 'name',
        title: t('serverList.columnName'),
        width: 'minmax(5em, 5fr)',
        cell: ({ name }) => name,
      },
      {
        id: 'clients',
        title: t('infoPanel.clients'),
        width: '6.4em',
        isNumber: true,
        // Sorting by this column looks at the first number only: "10 / 10" ranks below "101 /
        // 512".
        cell: ({ clients_online, max_clients }) => `${clients_online} / ${max_clients}`,
      },
      {
        id: 'password',
        title: t('serverList.columnPassword'),
        width: '6.2em',
        cell: ({ has_password }) => yesOrNo(has_password),
      },
      {
        id: 'channels',
        title: t('serverList.columnCreateChannels'),
        // It has no room in a small window.
        width: 'var(--can-create-channels, 9.4em)',
        cell: ({ can_create_channels }) => yesOrNo(can_create_channels),
      },
      { id: 'address', title: t('infoPanel.address'), width: 'minmax(6em, 4fr)', cell: serverAddress },
    ]
  }, [t])
}
