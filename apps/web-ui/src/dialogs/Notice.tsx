import '@brondal/shell/page/dialog.css'
import { type ReactNode, useId, useRef } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { DialogTitle } from './DialogTitle.tsx'
import './dialogs.css'
import { useEscape, useFreeEnter } from './escape.ts'
import { useReturnedFocus } from './returned-focus.ts'

/**
 * News that nobody has asked for. People go on with what they do: it takes neither the keyboard nor the window. Escape
 * closes it from anywhere, and so does Enter when they are doing nothing.
 */
export function Notice({
  title,
  buttons,
  onClose,
  children,
}: {
  title: string
  /** More buttons, before the one that closes. */
  buttons?: ReactNode
  onClose(): void
  children: ReactNode
}) {
  const t = useT()
  const titleId = useId()
  const frame = useRef<HTMLElement>(null)
  useReturnedFocus(frame)
  useEscape(onClose)
  useFreeEnter(onClose)

  return (
    <section ref={frame} className="dialog-frame notice-frame" role="alert" aria-labelledby={titleId}>
      <DialogTitle id={titleId} title={title} dialog={frame} onClose={onClose} />
      <div className="dialog-body">{children}</div>
      <footer className="dialog-buttons">
        {buttons}
        <button type="button" className="primary" onClick={onClose}>
          {t('common.ok')}
        </button>
      </footer>
    </section>
  )
}
