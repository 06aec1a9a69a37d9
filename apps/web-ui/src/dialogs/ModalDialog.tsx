import { type FormEvent, type KeyboardEvent, type ReactNode, useId, useLayoutEffect, useRef } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import './dialogs.css'
import { dragDialog } from './drag-dialog.ts'

const FIRST_FIELD = '.dialog-body :is(input, select, textarea):enabled'

/**
 * The frame of every dialog. Enter in a field and the button of type "submit" confirm; Escape, the close button and a
 * click on the backdrop cancel. While busy none of them does.
 */
export function ModalDialog({
  title,
  icon,
  width = 380,
  busy = false,
  buttons,
  onConfirm,
  onCancel,
  children,
}: {
  title: string
  /** Sprite id of an icon before the title. */
  icon?: string
  width?: number
  busy?: boolean
  /** The last row; the confirming button has type="submit" and the class "primary". */
  buttons?: ReactNode
  onConfirm?(): void
  /** Without it the dialog can only be confirmed. */
  onCancel?(): void
  children: ReactNode
}) {
  const t = useT()
  const titleId = useId()
  const dialog = useRef<HTMLDialogElement>(null)
  const pressedOnBackdrop = useRef(false)

  useLayoutEffect(() => {
    const element = dialog.current!
    element.showModal()
    const first = element.querySelector<HTMLElement>(FIRST_FIELD) ?? element.querySelector('[type="submit"]')
    first?.focus()
    if (first instanceof HTMLInputElement) first.select()
    // Closing gives the focus back to where it was.
    return () => element.close()
  }, [])

  const cancel = () => {
    if (!busy) onCancel?.()
  }

  function confirm(event: FormEvent) {
    event.preventDefault()
    if (!busy) onConfirm?.()
  }

  function cancelOnEscape(event: KeyboardEvent) {
    if (event.key !== 'Escape') return
    event.preventDefault()
    event.stopPropagation()
    cancel()
  }

  return (
    <dialog
      ref={dialog}
      className="dialog"
      style={{ width }}
      aria-labelledby={titleId}
      onKeyDown={cancelOnEscape}
      // Escape comes this way when no element has the focus, as after a button was disabled.
      onCancel={(event) => {
        // A file field reports its own cancelling, too.
        if (event.target !== dialog.current) return
        event.preventDefault()
        cancel()
      }}
      // At the second Escape in a row the browser closes without asking: whether it may is not its decision.
      onClose={() => {
        dialog.current?.showModal()
        cancel()
      }}
      onPointerDown={(event) => {
        pressedOnBackdrop.current = event.target === dialog.current
      }}
      onPointerUp={(event) => {
        if (event.target !== dialog.current) pressedOnBackdrop.current = false
      }}
      // When press and release hit different elements, the click still comes from here: it alone proves nothing.
      onClick={(event) => {
        if (pressedOnBackdrop.current && event.target === dialog.current) cancel()
      }}
    >
      <form onSubmit={confirm}>
        <header
          className="dialog-title"
          onPointerDown={(event) => dragDialog(event.nativeEvent, dialog.current!)}
        >
          {icon && <SpriteIcon id={icon} />}
          <h1 id={titleId}>{title}</h1>
          {onCancel && (
            <button type="button" className="quiet" aria-label={t('common.close')} onClick={cancel}>
              ×
            </button>
          )}
        </header>
        <div className="dialog-body">{children}</div>
        {buttons && <footer className="dialog-buttons">{buttons}</footer>}
      </form>
    </dialog>
  )
}
