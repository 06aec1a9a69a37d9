/*
 * Draws a dialog frame with a draggable title, a body and a row of buttons, without blocking what
 * lies behind it. It has no open state of its own: Escape and both close buttons call `onClose`,
 * and the parent then has to stop rendering it. Focus moves inside on mount, so that key presses
 * reach the frame.
 */
import '@brondal/shell/page/dialog.css'
import { type ReactNode, useId, useLayoutEffect, useRef } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { DialogTitle } from './DialogTitle.tsx'
import './dialogs.css'
import { useReturnedFocus } from './returned-focus.ts'

/** A dialog that leaves the rest of the window alive: people go on there, and bring things over from it. */
export function FloatingDialog({
  title,
  icon,
  width,
  buttons,
  onClose,
  children,
}: {
  title: string
  icon?: string
  width: number
  /** More buttons, before the one that closes. */
  buttons?: ReactNode
  onClose(): void
  children: ReactNode
}) {
  const t = useT()
  const titleId = useId()
  const frame = useRef<HTMLElement>(null)
  useReturnedFocus(frame)
  useLayoutEffect(() => {
    // A grid takes the focus first, so the arrow keys can work at once. Otherwise the frame itself
    // gets it, which its tabIndex of -1 permits.
    const list = frame.current!.querySelector<HTMLElement>('[role="grid"]')
    ;(list ?? frame.current!).focus()
  }, [])

  return (
    <section
      ref={frame}
      role="dialog"
      tabIndex={-1}
      className="dialog-frame floating-dialog"
      style={{ width }}
      aria-labelledby={titleId}
      onKeyDown={(event) => {
        if (event.key !== 'Escape') return
        event.preventDefault()
        // Keeps surrounding handlers from acting on the same key press.
        event.stopPropagation()
        onClose()
      }}
    >
      <DialogTitle id={titleId} title={title} icon={icon} dialog={frame} onClose={onClose} />
      <div className="dialog-body">{children}</div>
      <footer className="dialog-buttons">
        {buttons}
        <button type="button" onClick={onClose}>
          {t('common.close')}
        </button>
      </footer>
    </section>
  )
}
