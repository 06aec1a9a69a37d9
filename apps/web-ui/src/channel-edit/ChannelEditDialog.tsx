/*
 * Draws the form around the tabs and ties it to one editor store, which holds the state and does
 * the loading and saving. The editor is made from the address at the first drawing, and an effect
 * then starts load. OK submits the form and closes the window if save answers true. Apply is no
 * submit button, so it has the fields checked itself before it saves, and the window stays open.
 */
import { withoutDirections } from '@brondal/shared/i18n/directions.ts'
import { useEffect, useId, useState } from 'react'
import { useEscape } from '../dialogs/escape.ts'
import { closeWithoutQuestion, useUnsaved } from '../dialogs/unsaved.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { useKeptBegun } from '../page/begun.ts'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { useShownTab } from '../store/client-store.ts'
import '../tabs/categories.css'
import { TabList } from '../tabs/TabList.tsx'
import { AdvancedTab } from './AdvancedTab.tsx'
import { AudioTab } from './AudioTab.tsx'
import { parseHashTarget } from './address.ts'
import './channel-edit.css'
import { begunIn, CHANNEL_EDIT_TABS, openChannelEdit } from './edit-state.ts'
import { PermissionsTab } from './PermissionsTab.tsx'
import { StandardTab } from './StandardTab.tsx'

/**
 * Each tab in CHANNEL_EDIT_TABS needs its panel under the same id. All of them get the same
 * editor.
 */
const PANELS = {
  standard: StandardTab,
  audio: AudioTab,
  permissions: PermissionsTab,
  advanced: AdvancedTab,
}

/** The window in which people make a channel, or change one. */
export function ChannelEditDialog() {
  const t = useT()
  const { ask } = useShownTab()
  // The function form matters: openChannelEdit may make a new store and forgets the one that goes
  // on, so it must not run at each drawing.
  const [useEdit] = useState(() => openChannelEdit(ask, parseHashTarget()))
  const edit = useEdit()
  const { target, tab, form, isDirty, isLoading, isSaving, error, load, show, save } = edit
  const panelId = useId()
  // load stays the same function while the state changes, so typing does not load again. The void
  // keeps its promise from React, which would take a returned value for a cleanup.
  useEffect(() => void load(), [load])
  useUnsaved(isDirty)
  useKeptBegun(window.location.hash, begunIn(edit))
  // During a save Escape does nothing, just as Cancel is disabled then.
  useEscape(() => isSaving || window.close())

  const name = form.name.trim()
  const isEdit = target.mode === 'edit'
  // A name of spaces alone counts as none.
  const canSave = !isSaving && !isLoading && name !== ''
  // A failed load leaves isLoading set, so that nothing can be saved. The error then has to
  // silence the hint, or "loading" would stand there for good.
  const hint = isLoading && !error ? 'common.loading' : isDirty && 'common.unsavedChanges'
  return (
    <main>
      <form
        className="channel-edit categories-window"
        onSubmit={async (event) => {
          event.preventDefault()
          // A false answer also comes when people typed during the save, and then the window must
          // stay.
          if (await save()) closeWithoutQuestion()
        }}
      >
        <title>
          {isEdit
            ? withoutDirections(
                t('channelEdit.editTitle', { name: name || target.name || t('channelEdit.newChannel') }),
              )
            : t('channelEdit.createTitle')}
        </title>
        <TabList
          isVertical
          label={t('common.categories')}
          panelId={panelId}
          tabs={CHANNEL_EDIT_TABS.map((id) => ({ id, title: t(`channelEdit.tab.${id}`) }))}
          shown={tab}
          onShow={show}
        />
        <section id={panelId} role="tabpanel" aria-label={t(`channelEdit.tab.${tab}`)}>
          <h1>{t(`channelEdit.tab.${tab}`)}</h1>
          {/* What people chose in one of them is still there when they come back. */}
          {CHANNEL_EDIT_TABS.map((id) => {
            const Panel = PANELS[id]
            return (
              <div
                key={id}
                className="tab-fields"
                hidden={id !== tab}
                // The browser would say so in its own language, and nothing at all of a field that is hidden.
                onInvalidCapture={(event) => {
                  // Invalid events do not bubble, hence the capture above. Each bad field sends
                  // one, so with bad numbers in two tabs the last one handled decides which tab is
                  // shown.
                  event.preventDefault()
                  show(id)
                  useEdit.setState({ error: t('dialogs.invalidNumber') })
                }}
              >
                <Panel edit={edit} />
              </div>
            )
          })}
          <ErrorMessage>{error}</ErrorMessage>
        </section>
        <footer>
          {hint && <span className="muted">{t(hint)}</span>}
          <button type="button" disabled={isSaving} onClick={closeWithoutQuestion}>
            {t('common.cancel')}
          </button>
          <button
            type="button"
            disabled={!canSave || !isEdit || !isDirty}
            onClick={({ currentTarget }) => currentTarget.form!.reportValidity() && save({ staysOpen: true })}
          >
            {t('common.apply')}
          </button>
          <button type="submit" className="primary" disabled={!canSave}>
            {t('common.ok')}
          </button>
        </footer>
      </form>
    </main>
  )
}
