/*
 * Lets people write a description with formatting tags and hands the draft to the functions it was
 * given. The draft is compared with `initialDescription` to tell whether there is unsaved text and
 * whether an unclaimed window may end. While `onApply` runs, the text, the toolbar and the buttons
 * are locked; closing after success is left to `onApply` itself.
 */
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useEffect, useRef, useState } from 'react'
import { useEscape } from '../dialogs/escape.ts'
import { useUnsaved } from '../dialogs/unsaved.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useBegunText } from '../page/begun.ts'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import './channel-description.css'
import { FormatToolbar } from './FormatToolbar.tsx'

export function ChannelDescriptionEditor({
  initialDescription,
  isUnclaimed,
  onCancel,
  onApply,
  onPreview,
}: {
  initialDescription: string
  /** Whoever asked for the text has gone. What people have written stays. */
  isUnclaimed: boolean
  onCancel(): void
  /** What it fails with is told in the editor, and people can try again. Without it, the text can only be copied. */
  onApply?(description: string): Promise<unknown>
  onPreview?(description: string): void
}) {
  const t = useT()
  const area = useRef<HTMLTextAreaElement>(null)
  const [draft, setDraft] = useBegunText(window.location.hash, initialDescription)
  const [isSaving, setSaving] = useState(false)
  const [error, setError] = useState('')
  useUnsaved(draft !== initialDescription)
  // While the text is being applied, Escape leaves the window open, so that a failure can still be
  // shown beside the draft.
  useEscape(() => isSaving || window.close())

  // Nobody waits for the text and people have written nothing of their own, so the window ends by
  // itself. One changed character is enough to keep it, and changing the draft back to the first
  // text ends it after all.
  const isOver = isUnclaimed && draft === initialDescription
  useEffect(() => {
    if (isOver) onCancel()
  }, [isOver, onCancel])

  async function apply() {
    setSaving(true)
    setError('')
    try {
      await onApply?.(draft)
    } catch (failure) {
      setError(errorText(failure))
    }
    // This is needed after success too: `onApply` also returns normally when people decline to
    // replace somebody else's text, and then they must be able to go on writing.
    setSaving(false)
  }

  return (
    <main className="channel-description">
      <header>
        <SpriteIcon id="client-edit" />
        <h1>{t('channelDescription.title')}</h1>
      </header>
      <FormatToolbar area={area} isDisabled={isSaving} />
      <textarea
        ref={area}
        // biome-ignore lint/a11y/noAutofocus: the window has just opened for this.
        autoFocus
        aria-label={t('channelDescription.title')}
        value={draft}
        spellCheck={false}
        disabled={isSaving}
        onChange={({ target }) => setDraft(target.value)}
      />
      {onPreview && <p className="muted">{t('channelDescription.previewHint')}</p>}
      <ErrorMessage>{onApply ? error : t('channelDescription.unclaimed')}</ErrorMessage>
      <footer>
        {onPreview && (
          <button type="button" disabled={isSaving} onClick={() => onPreview(draft)}>
            {t('channelDescription.preview')}
          </button>
        )}
        <button type="button" disabled={isSaving} onClick={onCancel}>
          {t('common.cancel')}
        </button>
        <button type="button" className="primary" disabled={isSaving || !onApply} onClick={apply}>
          {t(isSaving ? 'common.applying' : 'common.apply')}
        </button>
      </footer>
    </main>
  )
}
