import type { RefObject } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { tellWholeText } from '../page/whole-text.ts'
import { dragDialog } from './drag-dialog.ts'

/** The title of a dialog, by which people move it. Without `onClose` it has no button for that. */
export function DialogTitle({
  id,
  title,
  icon,
  dialog,
  onClose,
}: {
  id: string
  title: string
  icon?: string
  dialog: RefObject<HTMLElement | null>
  onClose?(): void
}) {
  const t = useT()
  return (
    <header
      className="dialog-title"
      onPointerDown={(event) => dragDialog(event.nativeEvent, dialog.current!)}
    >
      {icon && <SpriteIcon id={icon} />}
      <h1 id={id} onPointerEnter={tellWholeText}>
        {title}
      </h1>
      {onClose && (
        <button type="button" className="quiet" aria-label={t('common.close')} onClick={onClose}>
          ×
        </button>
      )}
    </header>
  )
}
