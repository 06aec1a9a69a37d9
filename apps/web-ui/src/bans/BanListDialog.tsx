/*
 * Lists the bans of the shown server and lets people search, add, edit and delete them, or look at
 * the attempts that one of them has stopped. The rows come from `useList`; the filters work on
 * them here, without asking the server again. The selection is kept as an id and looked up in the
 * rows at each drawing, so it ends by itself when the ban is gone. Adding and editing put
 * `BanForm` in place of the table, and each change is followed by a reload, whether it was refused
 * or not.
 */
import type { BanEntry } from '@brondal/shared/bans/records.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useMemo, useState } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { useClientStore, useShownTab } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'
import { type Column, Table } from '../table/Table.tsx'
import { formatTime, TIME_WIDTH } from '../table/time.ts'
import { useList } from '../table/use-list.ts'
import { confirmOnActiveTab } from '../text-input/tab-prompt.ts'
import { BanForm } from './BanForm.tsx'
import { BanTriggers } from './BanTriggers.tsx'
import { bannedTarget, durationText, findSelfIdentity, isOwnBan, matchesSearch } from './rows.ts'

/** How the list treats the bans that people have made themselves. It stays so from one opening to the next. */
export type OwnBansView = { onlyOwn: boolean; markOwn: boolean }

/** Who is kept out of the server. */
export function BanListDialog({ onClose }: DialogProps<true>) {
  const t = useT()
  const tab = useShownTab()
  const serverName = useClientStore(({ serverInfo }) => serverInfo?.name)
  const tree = useClientStore((state) => state.tree)
  // Searched for again only when the tree changes, not at each letter typed into the search.
  const self = useMemo(() => findSelfIdentity(tree), [tree])
  const { onlyOwn, markOwn } = useClientStore((state) => state.ownBansView)
  const list = useList(() => tab.ask('connection.listBans'))
  // Only the id, so that after a reload the buttons work with the fresh row and not with an old
  // copy.
  const [selectedId, setSelectedId] = useState<number>()
  const [search, setSearch] = useState('')
  /** With the ban that people edit: by the time they save it, it may be in the list no more. */
  const [form, setForm] = useState<{ ban?: BanEntry }>()
  /** Whose attempts are shown, and how often people have asked for them. */
  const [triggers, setTriggers] = useState<{ banId: number; times: number }>()
  const columns = useColumns()

  // The search may hide it.
  const selected = list.rows.find(({ banId }) => banId === selectedId)
  // Both conditions have to hold. With `onlyOwn` off, the search alone decides.
  const shown = list.rows.filter((ban) => (!onlyOwn || isOwnBan(ban, self)) && matchesSearch(ban, search))
  const title = serverName ? t('banList.titleWithServer', { name: serverName }) : t('banList.title')

  // Closes the shown attempts as well, even if the same row is chosen again.
  function select({ banId }: BanEntry) {
    setSelectedId(banId)
    setTriggers(undefined)
  }

  // Asks first, then deletes, reloads and tells of a refusal. `tab` is the one from the drawing in
  // which the button was pressed, so the id goes to the server it came from even after the wait
  // for an answer.
  async function deleteSelected({ banId, name, lastNickname, ip }: BanEntry) {
    // The first that is not empty: ban 7 of Eve is asked about as `7 (Eve)`, and one with none of
    // the three by its number alone.
    const whom = name || lastNickname || ip
    const question = t('banList.confirmDelete', { id: whom ? `${banId} (${whom})` : banId })
    if (!(await confirmOnActiveTab({ question, act: t('common.delete') }))) return
    await list.whileBusy(async () => {
      // A refusal becomes text instead of an exception, so that the reload below runs in either
      // case. Success gives the empty string.
      const refusal = await tab.ask('connection.deleteBan', { banId }).then(() => '', errorText)
      // Somebody else may have been faster.
      await list.reload()
      // Set after the reload, so that the reason is the last thing written to the list's error.
      if (refusal) list.setError(refusal)
    })
  }

  // Has to stay below all the hooks: React needs the same ones in the same order, whether the form
  // or the table is drawn. Search and selection live in this component and are still there when
  // the form closes.
  if (form)
    return (
      <BanForm
        title={title}
        ban={form.ban}
        onSend={async (ban) => {
          // There is no `catch`: a refusal passes on to the form, which stays open with what was
          // typed. The reload is not waited for, so it does not hold up the form.
          try {
            // The id comes from the ban kept in `form`, not from the selection. An edit therefore
            // never turns into an addition when a reload drops the row.
            if (form.ban) await tab.ask('connection.editBan', { banId: form.ban.banId, ...ban })
            else await tab.ask('connection.addBan', ban)
          } finally {
            // An edit may have come half the way.
            list.reload()
          }
        }}
        onClose={() => setForm(undefined)}
      />
    )

  // Also covers an id whose ban is no longer in the rows. The handlers below rely on it when they
  // use `selected!`.
  const isNoneSelected = list.isBusy || !selected
  return (
    <ModalDialog
      title={title}
      icon="client-ban_client"
      width={900}
      buttons={
        <>
          <button type="button" disabled={list.isBusy || list.isLoading} onClick={() => list.reload()}>
            {t('common.refresh')}
          </button>
          <ViewSwitch name="onlyOwn" label={t('banList.onlyOwn')} />
          <ViewSwitch name="markOwn" label={t('banList.markOwn')} />
        </>
      }
      // Enter in the search field leaves the dialog open.
      onConfirm={() => false}
      onClose={() => list.isBusy || onClose()}
    >
      <div className="table-tools">
        <button type="button" disabled={list.isBusy} onClick={() => setForm({})}>
          <SpriteIcon id="client-apply" />
          {t('banList.add')}
        </button>
        <button type="button" disabled={isNoneSelected} onClick={() => deleteSelected(selected!)}>
          {t('common.delete')}
        </button>
        <button type="button" disabled={isNoneSelected} onClick={() => setForm({ ban: selected })}>
          {t('common.edit')}
        </button>
        <button
          type="button"
          disabled={isNoneSelected}
          onClick={() => setTriggers({ banId: selected!.banId, times: (triggers?.times ?? 0) + 1 })}
        >
          {t('banList.showTriggers')}
        </button>
        <input
          type="search"
          value={search}
          placeholder={t('common.search')}
          aria-label={t('common.search')}
          onChange={({ target }) => setSearch(target.value)}
        />
      </div>
      <ErrorMessage>{list.error}</ErrorMessage>
      <div className="table-with-details">
        <Table
          label={title}
          columns={columns}
          rows={shown}
          keyOf={({ banId }) => banId}
          note={!list.error && t(list.isLoading ? 'common.loading' : 'banList.empty')}
          isLoading={list.isLoading}
          selected={selectedId}
          rowClass={(ban) => (markOwn && isOwnBan(ban, self) ? 'marked' : undefined)}
          onSelect={select}
          onOpen={(ban) => {
            // Selects the row too, so that it is the chosen one when the form closes again.
            select(ban)
            setForm({ ban })
          }}
        />
        {triggers && triggers.banId === selected?.banId && (
          <BanTriggers key={triggers.times} banId={triggers.banId} />
        )}
      </div>
    </ModalDialog>
  )
}

/**
 * Built again only when `t` changes, so the table gets the same array from one drawing to the
 * next.
 */
function useColumns(): Column<BanEntry>[] {
  const t = useT()
  return useMemo(
    () => [
      { id: 'id', title: 'ID', width: '4em', cell: ({ banId }) => banId },
      { id: 'target', title: t('banList.columnNameUidIp'), width: '2fr', cell: bannedTarget },
      { id: 'reason', title: t('banList.columnReason'), width: '2fr', cell: ({ reason }) => reason || '—' },
      { id: 'invoker', title: t('banList.columnInvoker'), cell: ({ invokerName }) => invokerName || '—' },
      {
        id: 'created',
        title: t('banList.columnCreated'),
        width: TIME_WIDTH,
        cell: ({ created }) => formatTime(created),
      },
      {
        id: 'duration',
        title: t('banList.columnDuration'),
        width: '8em',
        cell: ({ durationSeconds }) => durationText(durationSeconds, t),
      },
    ],
    [t],
  )
}

/**
 * One checkbox for either flag, kept in the store rather than in the dialog, which is why it
 * outlasts closing.
 */
function ViewSwitch({ name, label }: { name: keyof OwnBansView; label: string }) {
  // The whole object is needed, not just the one flag: `setState` merges at the top level only, so
  // the other flag has to be copied along when one changes.
  const ownBansView = useClientStore((state) => state.ownBansView)
  return (
    <label className="check">
      <input
        type="checkbox"
        checked={ownBansView[name]}
        onChange={({ target }) =>
          useClientStore.setState({ ownBansView: { ...ownBansView, [name]: target.checked } })
        }
      />
      {label}
    </label>
  )
}
