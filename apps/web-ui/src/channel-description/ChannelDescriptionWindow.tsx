/*
 * Loads what the window is to edit and decides where the finished text goes. The state is asked
 * from the tab in the window's hash, and the functions to apply and preview are built from it.
 * Text for a form goes back through the main process; otherwise it goes to the server as an edit
 * of the channel, after a check for somebody else's change. A failure to load replaces the editor
 * with a notice.
 */
import type { ChannelDescriptionWindowState } from '@brondal/shared/channel-description/records.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useEffect, useState } from 'react'
import { type AskTab, askTab, brondalOn } from '../bridge/brondal.ts'
import { closeWithoutQuestion } from '../dialogs/unsaved.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { readPinnedConnectionIdFromHash } from '../page/pinned-window.ts'
import { RemountOnHashChange } from '../page/RemountOnHashChange.tsx'
import { ChannelDescriptionEditor } from './ChannelDescriptionEditor.tsx'
import { mayReplaceDescription } from './may-replace.ts'

/** It outlasts its server tab: people may have written a lot. */
export function ChannelDescriptionWindow() {
  return (
    <RemountOnHashChange>
      <DescriptionOfTab />
    </RemountOnHashChange>
  )
}

function DescriptionOfTab() {
  const t = useT()
  // Kept in state so that it is the same function at each drawing. A new one would run the effect
  // below again and load the state once more.
  const [ask] = useState(() => askTab(readPinnedConnectionIdFromHash() ?? null))
  const [state, setState] = useState<ChannelDescriptionWindowState>()
  const [isUnclaimed, setUnclaimed] = useState(false)
  const [error, setError] = useState('')
  useEffect(() => {
    ask('app.getChannelDescriptionState').then(
      (found) => (found ? setState(found) : setError(t('channelEdit.notLoaded'))),
      (failure) => setError(errorText(failure)),
    )
  }, [ask, t])

  useEffect(() => brondalOn('app.channelDescriptionUnclaimed', () => setUnclaimed(true)), [])

  const title = <title>{t('channelDescription.title')}</title>
  if (error)
    return (
      <main className="notice">
        {title}
        <ErrorMessage>{error}</ErrorMessage>
        <button type="button" onClick={() => window.close()}>
          {t('common.close')}
        </button>
      </main>
    )
  return (
    <>
      {title}
      {state && (
        <ChannelDescriptionEditor
          initialDescription={state.initialDescription}
          isUnclaimed={isUnclaimed}
          onCancel={closeWithoutQuestion}
          onApply={takerOf(ask, isUnclaimed ? { ...state, mode: 'server' } : state)}
          onPreview={previewOf(ask, state)}
        />
      )}
    </>
  )
}

/** A channel that does not exist yet takes no description from here. */
function takerOf(
  ask: AskTab,
  { mode, channelId, source, initialDescription }: ChannelDescriptionWindowState,
) {
  if (mode === 'form')
    return (description: string) => ask('app.applyChannelDescription', { description, source, channelId })
  // An unclaimed form also gets here, as its mode is turned into `server` above. With a channel id
  // the text can still go straight to the server; without one there is nobody to take it, and the
  // editor turns off its button to apply.
  if (!channelId) return undefined
  return async (description: string) => {
    const edit = { channelId, description }
    // Declining is no error: the promise just ends, and the window stays open with the draft.
    if (!(await mayReplaceDescription(ask, edit, initialDescription))) return
    await ask('connection.editChannel', edit)
    // Closing comes last, since it asks nothing about unsaved text. If the edit fails, this is not
    // reached, and the editor shows the error with the draft intact.
    await closeWithoutQuestion()
  }
}

/** The main window shows it where the description will stand. */
function previewOf(
  ask: AskTab,
  { mode, channelId, showPreview, connectionId }: ChannelDescriptionWindowState,
) {
  if (mode !== 'server' || !channelId || !showPreview) return undefined
  // A preview that fails is dropped silently, as the draft does not depend on it.
  return (description: string) => {
    const preview = { channelId, description, connectionId: connectionId ?? undefined }
    ask('app.previewChannelDescription', preview).catch(() => {})
  }
}
