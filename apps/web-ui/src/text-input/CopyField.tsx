import { useRef } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { copyText } from './copy-text.ts'
import './field-with-button.css'

/** A text that people take with them, such as a new password. `onCopy` learns whether that worked. */
export function CopyField({
  label,
  text,
  onCopy,
}: {
  label: string
  text: string
  onCopy?(isCopied: boolean): void
}) {
  const t = useT()
  const field = useRef<HTMLInputElement>(null)
  return (
    <div className="field-with-button">
      <label className="field">
        {label}
        <input ref={field} value={text} readOnly />
      </label>
      <button
        type="button"
        title={t('common.copy')}
        aria-label={`${t('common.copy')}: ${label}`}
        disabled={!text}
        onClick={async () => {
          const isCopied = await copyText(text, field.current)
          onCopy?.(isCopied)
        }}
      >
        <SpriteIcon id="client-copy" />
      </button>
    </div>
  )
}
