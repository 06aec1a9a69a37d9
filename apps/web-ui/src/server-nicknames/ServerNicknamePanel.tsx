/*
 * Shows the server nicknames of the signed-in forum account and, unless it is read-only, lets
 * people create, edit and delete them. Answers to loading and to changes both pass through take,
 * which hands the rows to the list and keeps the limits for the header, so the two stem from the
 * same answer. The draft lives beside the list because the edit buttons of the rows fill it and
 * the form changes it. A change runs inside whileBusy, and the draft is emptied after it has
 * succeeded.
 */
import { joinHostPort } from '@brondal/shared/connect/host-port.ts'
import type { ServerNicknameEntry, ServerNicknameList } from '@brondal/shared/server-nicknames/records.ts'
import { useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { DeleteButton } from '../dialogs/DeleteButton.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { getIntlLocale, t } from '../i18n/language.ts'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { useClientStore } from '../store/client-store.ts'
import { useList } from '../table/use-list.ts'
import { EMPTY_DRAFT, NicknameForm, type ServerNicknameDraft } from './NicknameForm.tsx'
import './server-nicknames.css'

type PanelProps = {
  /** Only shows what there is. The panel then stands among other things, and bears its own title. */
  readOnly?: boolean
}

/** What people have called their servers, so that others need no address. */
export function ServerNicknamePanel({ readOnly = false }: PanelProps) {
  const t = useT()
  // The user id becomes the key of the inner component, so another account starts with a new list,
  // new limits and an empty draft instead of taking over those of the account before.
  const account = useClientStore((state) => state.forumIdentity)
  return (
    <section className="server-nicknames" aria-label={readOnly ? t('serverNicknames.title') : undefined}>
      {account ? (
        <AccountNicknames key={account.userId} readOnly={readOnly} />
      ) : (
        <header>
          {readOnly && <Title />}
          <span className="muted">
            {t(readOnly ? 'serverNicknames.loginRequiredReadOnly' : 'serverNicknames.loginRequired')}
          </span>
        </header>
      )}
    </section>
  )
}

function Title() {
  const t = useT()
  return (
    <h2>
      <SpriteIcon id="client-server_green" /> {t('serverNicknames.title')}
    </h2>
  )
}

function AccountNicknames({ readOnly }: PanelProps) {
  const t = useT()
  // Null until an answer has come, and again after a failed load. The header then shows neither
  // count nor expiry.
  const [limits, setLimits] = useState<Omit<ServerNicknameList, 'items'> | null>(null)
  const [draft, setDraft] = useState(EMPTY_DRAFT)
  // The failure handler is the second argument of then, so it deals with a refused request and not
  // with an error from take.
  const list = useList(() =>
    brondalInvoke('serverNicknames.list').then(take, (failure) => {
      // Nobody knows how many there are.
      setLimits(null)
      // Thrown on so that the list learns of the failure and can show it. Without this the promise
      // would resolve with undefined in place of rows.
      throw failure
    }),
  )

  // Splits an answer in two: from { items, max: 5, expiryDays: 30 } the items are returned as
  // rows, and { max: 5, expiryDays: 30 } is stored as limits.
  function take({ items, ...limits }: ServerNicknameList): ServerNicknameEntry[] {
    setLimits(limits)
    return items
  }

  /** Every change answers with the whole list. */
  async function show(changed: ServerNicknameList, finishedId?: number) {
    // The loader given to reload returns the answer that is already here, so the rows are replaced
    // without a second request.
    await list.reload(async () => take(changed))
    // The form is emptied if it holds the entry that was just finished. Deleting entry 7 while 7
    // is being edited clears it, deleting 8 leaves it as it is. For a newly created entry both ids
    // are undefined and so match.
    if (finishedId === draft.id) setDraft(EMPTY_DRAFT)
  }

  // The id is split off so that a create request goes out without one. If the request is refused,
  // show is not reached and the draft stays for another try.
  const save = ({ id, ...entry }: ServerNicknameDraft) =>
    list.whileBusy(async () => {
      const isNew = id === undefined
      await show(
        isNew
          ? await brondalInvoke('serverNicknames.create', entry)
          : await brondalInvoke('serverNicknames.update', { id, ...entry }),
        id,
      )
    })

  // Passes the id on to show, so that a draft of the deleted entry does not stay in the form,
  // where saving it would ask to update an entry that is gone.
  const remove = ({ id }: ServerNicknameEntry) =>
    list.whileBusy(async () => show(await brondalInvoke('serverNicknames.delete', { id }), id))

  // This text needs an empty list, a finished load and no error. While loading another text takes
  // its place, and after a failure the error stands alone.
  const nothing = readOnly ? 'serverNicknames.emptyReadOnly' : 'serverNicknames.empty'
  return (
    <>
      <header>
        {readOnly && <Title />}
        <span className="muted">
          {limits && `${list.rows.length}/${limits.max}`}
          {limits && !readOnly && t('serverNicknames.expiryDays', { days: limits.expiryDays })}
        </span>
        <button
          type="button"
          className={readOnly ? 'quiet' : undefined}
          title={t('common.refresh')}
          aria-label={t('common.refresh')}
          disabled={list.isLoading || list.isBusy}
          onClick={() => list.reload()}
        >
          {readOnly ? '↻' : t('common.refresh')}
        </button>
      </header>
      {list.rows.length > 0 ? (
        <ul>
          {list.rows.map((entry) => (
            <li key={entry.id}>
              <span className="selectable">
                <strong>{entry.nickname}</strong> {describeTarget(entry)}
              </span>
              {!readOnly && (
                <fieldset disabled={list.isBusy}>
                  <button type="button" onClick={() => setDraft(toDraft(entry))}>
                    {t('common.edit')}
                  </button>
                  <DeleteButton onDelete={() => remove(entry)} />
                </fieldset>
              )}
            </li>
          ))}
        </ul>
      ) : (
        !list.error && <p className="muted">{t(list.isLoading ? 'common.loading' : nothing)}</p>
      )}
      <ErrorMessage>{list.error}</ErrorMessage>
      {!readOnly && (
        <NicknameForm
          draft={draft}
          isBusy={list.isBusy}
          onChange={(changes) => setDraft({ ...draft, ...changes })}
          onNew={() => setDraft(EMPTY_DRAFT)}
          onSave={save}
          onRefuse={list.setError}
        />
      )}
    </>
  )
}

/**
 * Takes the expiry out of the entry, so that it is not sent back with an update.
 */
const toDraft = ({ expiresAt: _, ...draft }: ServerNicknameEntry): ServerNicknameDraft => draft

function describeTarget({ host, port, targetType, expiresAt }: ServerNicknameEntry): string {
  const kind = targetType === 'ip' ? ` · ${t('serverNicknames.ip')}` : ''
  const until = expiresAt ? t('common.until', { date: asDate(expiresAt) }) : ''
  return joinHostPort({ host, port }) + kind + until
}

/** The service may put it in words of its own. */
function asDate(text: string): string {
  // Text that cannot be parsed makes a Date whose time is NaN. It is then shown as it came, since
  // formatting it would print "Invalid Date".
  const date = new Date(text)
  return Number.isNaN(date.getTime()) ? text : date.toLocaleDateString(getIntlLocale())
}
