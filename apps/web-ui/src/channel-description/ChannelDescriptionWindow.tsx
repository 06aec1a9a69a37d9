import type { ChannelDescriptionWindowState } from '@brondal/shared/channel-description/records.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useEffect, useState } from 'react'
import { type AskTab, askTab, brondalInvoke } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { t } from '../i18n/language.ts'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { readPinnedConnectionIdFromHash } from '../page/pinned-window.ts'
import { RemountOnHashChange } from '../page/RemountOnHashChange.tsx'
import { ChannelDescriptionEditor } from './ChannelDescriptionEditor.tsx'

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
  const [ask] = useState(() => askTab(readPinnedConnectionIdFromHash() ?? null))
  const [state, setState] = useState<ChannelDescriptionWindowState>()
  const [error, setError] = useState('')
  useEffect(() => {
    ask('app.getChannelDescriptionState').then(
      (found) => (found ? setState(found) : setError(t('channelEdit.notLoaded'))),
      (failure) => setError(errorText(failure)),
    )
  }, [ask, t])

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
          onCancel={() => window.close()}
          onApply={(description) => apply(ask, state, description)}
          onPreview={previewOf(state)}
        />
      )}
    </>
  )
}

async function apply(
  ask: AskTab,
  { mode, channelId, source }: ChannelDescriptionWindowState,
  description: string,
) {
  if (mode === 'form') return ask('app.applyChannelDescription', { description, source, channelId })
  if (!channelId) throw new Error(t('channels.invalid'))
  await ask('connection.editChannel', { channelId, description })
  window.close()
}

/** The main window shows it where the description will stand. */
function previewOf({ mode, channelId, showPreview, connectionId }: ChannelDescriptionWindowState) {
  if (mode !== 'server' || !channelId || !showPreview) return undefined
  return (description: string) => {
    const preview = { channelId, description, connectionId: connectionId ?? undefined }
    brondalInvoke('app.previewChannelDescription', preview).catch(() => {})
  }
}
