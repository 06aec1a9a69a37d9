/*
 * Shows the description in a small field, with a button that opens a larger window for it. Either
 * way the text ends up in the editor's form through change. The editor's id goes out as source and
 * comes back with the event, which ties the answer to this editor.
 */
import { useEffect, useId } from 'react'
import { brondalOn } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useShownTab } from '../store/client-store.ts'
import '../text-input/field-with-button.css'
import type { ChannelEdit } from './edit-state.ts'

/** People may write here, or in a window of its own with more room, which hands the text back. */
export function DescriptionField({ edit }: { edit: ChannelEdit }) {
  const t = useT()
  const { ask } = useShownTab()
  const fieldId = useId()
  const { id, target, form, isLoading, isSaving, change } = edit
  const { description } = form
  // This stands before the early return below, because hooks must run in the same order even when
  // the description turns null.
  useEffect(
    () =>
      brondalOn('app.channelDescriptionApplied', ({ source, description }) => {
        if (source === id) change({ description })
      }),
    [id, change],
  )

  // Null is a description we could not read. An empty one is '' and still gets its field.
  if (description === null) return <p className="muted">{t('channelEdit.descriptionHidden')}</p>

  // A channel that is yet to be made has no channelId here. A blank name falls back to the one in
  // the address.
  const openWindow = () =>
    ask('app.openChannelDescriptionWindow', {
      mode: 'form',
      channelId: target.channelId,
      name: form.name.trim() || target.name,
      initialDescription: description,
      source: id,
      showPreview: false,
    })
  return (
    <div className="field-with-button">
      <label className="field" htmlFor={fieldId}>
        {t('channelEdit.field.description')}
        <textarea
          id={fieldId}
          rows={3}
          value={description}
          disabled={isLoading || isSaving}
          onChange={({ target }) => change({ description: target.value })}
        />
      </label>
      <button
        type="button"
        title={t('infoPanel.editDescription')}
        aria-label={t('infoPanel.editDescription')}
        disabled={isLoading || isSaving}
        onClick={() => openWindow().catch(() => {})}
      >
        <SpriteIcon id="client-edit" />
      </button>
    </div>
  )
}
