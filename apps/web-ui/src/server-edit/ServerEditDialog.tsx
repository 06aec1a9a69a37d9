/*
 * Draws the window in which people edit the properties of a server, one category at a time. The
 * properties are loaded into `saved` and `draft`; fields change the draft alone, and the
 * difference between the two is what counts as unsaved and can be applied. `SERVER_EDIT_TABS`
 * decides which fields a category has, so a new field needs no change here. Apply keeps the window
 * open, while OK closes it once `apply` reports success.
 */
import { Fragment, useEffect, useId, useState } from 'react'
import { useEscape } from '../dialogs/escape.ts'
import { useFirstFocus } from '../dialogs/first-focus.ts'
import { closeWithoutQuestion, useUnsaved } from '../dialogs/unsaved.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { begunBefore, useKeptBegun } from '../page/begun.ts'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { WindowTitle } from '../page/WindowTitle.tsx'
import { ServerNicknamePanel } from '../server-nicknames/ServerNicknamePanel.tsx'
import { useShownTab } from '../store/client-store.ts'
import '../tabs/categories.css'
import { TabList } from '../tabs/TabList.tsx'
import { SERVER_EDIT_TABS, type ServerEditTab } from './fields.ts'
import { ServerFieldInput } from './ServerFieldInput.tsx'
import './server-edit.css'
import { changesOf, createServerEdit } from './server-edit.ts'

/**
 * The order of the keys in `SERVER_EDIT_TABS` is the order of the tabs.
 */
const TABS = Object.keys(SERVER_EDIT_TABS) as ServerEditTab[]

export function ServerEditDialog() {
  const t = useT()
  const panelId = useId()
  const { ask } = useShownTab()
  // The initializer runs on the first render only, so the draft survives later ones. Changes begun
  // earlier under the same hash are handed in.
  const [useServerEdit] = useState(() => createServerEdit(ask, begunBefore(window.location.hash)))
  const { draft, saved, groups, isLoading, isSaving, error, load, change, apply } = useServerEdit()
  const [tab, setTab] = useState<ServerEditTab>('general')
  // Worked out on each render and not stored, so typing the saved value again makes the form
  // clean.
  const changes = changesOf({ draft, saved })
  const isDirty = Object.keys(changes).length > 0
  // `void` hides the promise, as an effect may return nothing but a cleanup function.
  useEffect(() => void load(), [load])
  // There is no field to focus until the draft is there, hence the condition.
  useFirstFocus('section input', Boolean(draft))
  useUnsaved(isDirty)
  // Hands on the changes alone, not the whole draft, under the hash that `begunBefore` reads
  // above.
  useKeptBegun(window.location.hash, changes)
  // Escape does nothing while an edit is being saved. Otherwise it closes the window the ordinary
  // way, unlike Cancel, which skips the question about unsaved changes.
  useEscape(() => isSaving || window.close())

  // Used in two places: alone when loading has failed, and below the fields when an edit was
  // refused.
  const message = <ErrorMessage>{error}</ErrorMessage>
  const cancel = (
    <button type="button" disabled={isSaving} onClick={closeWithoutQuestion}>
      {t('common.cancel')}
    </button>
  )
  // Without both there is nothing to edit or compare with. If loading is over and they are still
  // missing, the error takes the place of the loading text, and Cancel remains usable.
  if (!draft || !saved)
    return (
      <main className="server-edit categories-window">
        <WindowTitle>{t('serverEdit.windowTitle')}</WindowTitle>
        <div className="notice">{isLoading ? t('common.loading') : message}</div>
        <footer>{cancel}</footer>
      </main>
    )

  return (
    <main>
      <form
        className="server-edit categories-window"
        // What is no number yet has changed nothing.
        noValidate
        onSubmit={async (event) => {
          // Otherwise the browser would submit the form itself and load the page anew.
          event.preventDefault()
          // The window stays open when `apply` does not return true, for example after a refused
          // edit or when more was typed while saving.
          if (!isSaving && (await apply())) closeWithoutQuestion()
        }}
      >
        <title>{t('serverEdit.windowTitle')}</title>
        <TabList
          isVertical
          label={t('common.categories')}
          panelId={panelId}
          tabs={TABS.map((id) => ({ id, title: t(`serverEdit.tab.${id}`) }))}
          shown={tab}
          onShow={setTab}
        />
        <section id={panelId} role="tabpanel" aria-label={t(`serverEdit.tab.${tab}`)}>
          <h1>{t(`serverEdit.tab.${tab}`)}</h1>
          {SERVER_EDIT_TABS[tab].map(({ title, fields }) => (
            <Fragment key={fields[0]!.key}>
              <fieldset className={title ? undefined : 'plain'}>
                {title && <legend>{t(title)}</legend>}
                {fields.map((field) => (
                  <ServerFieldInput
                    key={field.key}
                    field={field}
                    draft={draft}
                    saved={saved}
                    groups={groups}
                    isSaving={isSaving}
                    onChange={(value) => change({ [field.key]: value })}
                  />
                ))}
              </fieldset>
              {fields[0]!.key === 'virtualserver_name' && <ServerNicknamePanel readOnly />}
            </Fragment>
          ))}
          {message}
        </section>
        <footer>
          {isDirty && <span className="muted">{t('common.unsavedChanges')}</span>}
          {cancel}
          <button type="button" disabled={isSaving || !isDirty} onClick={() => apply()}>
            {t('common.apply')}
          </button>
          <button type="submit" className="primary" disabled={isSaving}>
            {t('common.ok')}
          </button>
        </footer>
      </form>
    </main>
  )
}
