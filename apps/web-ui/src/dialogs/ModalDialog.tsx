import { errorText } from '@brondal/shared/errors/error-text.ts'
import {
  type FormEvent,
  type KeyboardEvent,
  type ReactNode,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import '@brondal/shell/page/dialog.css'
import { askToConfirm } from './confirm.ts'
import { DialogTitle } from './DialogTitle.tsx'
import { isClearingSearch } from './escape.ts'
import './dialogs.css'

const FIRST_FIELD = '.dialog-body :is(input, select, textarea):enabled'
const FIRST_OTHER =
  '.dialog-body :is([role="grid"], [role="tab"][aria-selected="true"], pre[tabindex]), .dialog-buttons > button:last-child'
const ONLY_READ = 'pre, [role="tab"][aria-selected="true"]'
const CANCEL = '.dialog-buttons > button:nth-last-child(2)'

/**
 * The frame of every dialog. Enter in a field and the confirming button do `onConfirm`, and then close the dialog.
 * Meanwhile nothing in it can be changed. What fails is told in the dialog, which stays open for another try. Escape,
 * the close button and a click on the backdrop close without doing anything. Once people have written something, the
 * backdrop does not, and Escape asks before a longer text is lost.
 */
export function ModalDialog({
  title,
  icon,
  width = 380,
  act,
  isDangerous = false,
  suggestsCancel = false,
  canConfirm = true,
  canClose = true,
  hasCancel = canClose,
  buttons,
  onConfirm,
  onClose,
  children,
}: {
  title: string
  /** Sprite id of an icon before the title. */
  icon?: string
  width?: number
  /** What the confirming button says. Without it, there is none. */
  act?: string
  isDangerous?: boolean
  /** Enter alone cancels. */
  suggestsCancel?: boolean
  canConfirm?: boolean
  /** Without it people can only confirm. */
  canClose?: boolean
  /** Without it, `buttons` bring another one that closes. */
  hasCancel?: boolean
  /** More buttons, before the usual ones. */
  buttons?: ReactNode
  /** Answers false to stay open. */
  onConfirm?(): unknown
  onClose(): void
  children: ReactNode
}) {
  const t = useT()
  const titleId = useId()
  const dialog = useRef<HTMLDialogElement>(null)
  const pressedOnBackdrop = useRef(false)
  const isBegun = useRef(false)
  const [isBusy, setBusy] = useState(false)
  const [error, setError] = useState('')

  useLayoutEffect(() => {
    const element = dialog.current!
    element.showModal()
    const other = suggestsCancel ? CANCEL : FIRST_OTHER
    const first = element.querySelector<HTMLElement>(FIRST_FIELD) ?? element.querySelector<HTMLElement>(other)
    first?.focus()
    if (first instanceof HTMLInputElement) first.select()
    return () => {
      // Closing gives the focus back to where it was.
      element.close()
      queueMicrotask(() => giveCaret(element.ownerDocument))
    }
  }, [])
  useHeldFields(dialog, isBusy)

  const close = () => {
    if (!isBusy && canClose) onClose()
  }

  async function leave() {
    const texts = [...dialog.current!.querySelectorAll<HTMLTextAreaElement>('textarea:read-write')]
    const isTextLost = isBegun.current && texts.some(({ value }) => value.trim() !== '')
    const discarding = {
      question: t('dialogs.discardChanges'),
      act: t('dialogs.discard'),
      suggestsCancel: true,
    }
    if (isBusy || !isTextLost || (await askToConfirm(discarding))) close()
  }

  async function confirm(event: FormEvent) {
    event.preventDefault()
    if (isBusy || !canConfirm) return
    setBusy(true)
    setError('')
    try {
      if ((await onConfirm?.()) !== false) onClose()
    } catch (failure) {
      setError(errorText(failure))
    }
    setBusy(false)
  }

  function hearKeys(event: KeyboardEvent) {
    // Still held from what has opened the dialog, it would answer before anybody has read the question.
    if (event.key === 'Enter' && event.repeat && !(event.target instanceof HTMLTextAreaElement))
      event.preventDefault()
    // Some systems would open the list.
    if (event.key === 'Enter' && event.target instanceof HTMLSelectElement) {
      event.preventDefault()
      if (!event.repeat) event.target.form!.requestSubmit()
    }
    // What is only read is done with.
    if (event.key === 'Enter' && !event.repeat && !act && (event.target as Element).matches(ONLY_READ)) {
      event.preventDefault()
      close()
    }
    if (event.key !== 'Escape' || isClearingSearch(event.target)) return
    event.preventDefault()
    event.stopPropagation()
    leave()
  }

  return (
    <dialog
      ref={dialog}
      className="dialog"
      style={{ width }}
      aria-labelledby={titleId}
      aria-busy={isBusy}
      onKeyDown={hearKeys}
      // Escape comes this way when no element has the focus, as after a button was disabled.
      onCancel={(event) => {
        // A file field reports its own cancelling, too.
        if (event.target !== dialog.current) return
        event.preventDefault()
        leave()
      }}
      // At the second Escape in a row the browser closes without asking: whether it may is not its decision.
      onClose={() => {
        dialog.current?.showModal()
        leave()
      }}
      onMouseDown={(event) => {
        // On the backdrop and the title it would take the keyboard from the field that people write in.
        if (!(event.target as Element).closest('.dialog-body, .selectable, button')) event.preventDefault()
      }}
      onPointerDown={(event) => {
        pressedOnBackdrop.current = event.target === dialog.current
      }}
      onPointerUp={(event) => {
        if (event.target !== dialog.current) pressedOnBackdrop.current = false
      }}
      // When press and release hit different elements, the click still comes from here: it alone proves nothing.
      onClick={(event) => {
        if (pressedOnBackdrop.current && event.target === dialog.current && !isBegun.current) close()
      }}
    >
      <form
        className="dialog-frame"
        // Else Chromium writes down what people type.
        autoComplete="off"
        onSubmit={confirm}
        onInput={({ currentTarget, target }) => {
          const isText = ['text', 'textarea'].includes((target as HTMLInputElement).type)
          // Without a button that confirms, nothing waits for it.
          if (isText && currentTarget.querySelector('[type="submit"]')) isBegun.current = true
        }}
        // Fields for numbers leave it to the browser to say what is wrong, and it would use its own language.
        onInvalidCapture={(event) => {
          event.preventDefault()
          const { validity, validationMessage } = event.target as HTMLInputElement
          setError(validity.customError ? validationMessage : t('dialogs.invalidNumber'))
        }}
      >
        <DialogTitle
          id={titleId}
          title={title}
          icon={icon}
          dialog={dialog}
          onClose={canClose ? leave : undefined}
        />
        {/* Headers and footers in a section are not taken for those of the page. */}
        <section className="dialog-body">{children}</section>
        {/* Whoever is refused something sees why, wherever they have scrolled to. */}
        <ErrorMessage>{error}</ErrorMessage>
        <footer className="dialog-buttons">
          {buttons}
          {hasCancel && (
            <button type="button" aria-disabled={isBusy} onClick={close}>
              {t(act ? 'common.cancel' : 'common.close')}
            </button>
          )}
          {act && (
            <button
              type="submit"
              className={isDangerous ? 'primary danger' : 'primary'}
              // Disabled, it would lose the keyboard.
              aria-disabled={isBusy}
              disabled={!isBusy && !canConfirm}
            >
              {isBusy ? '…' : act}
            </button>
          )}
        </footer>
      </form>
    </dialog>
  )
}

/**
 * When the field that people have typed in goes with its dialog, Chromium leaves the next one without a caret: it looks
 * focused and takes no letter.
 */
function giveCaret({ activeElement, body }: Document): void {
  if (!activeElement || activeElement === body) return
  const focused = activeElement as HTMLElement
  focused.blur()
  focused.focus({ preventScroll: true })
}

/**
 * What a dialog is about to do goes by what its fields held. Disabled, they would lose the focus. Whatever has
 * `data-only-shows` changes nothing, and can be used all the time.
 */
function useHeldFields(dialog: { current: HTMLDialogElement | null }, isHeld: boolean) {
  // People type as soon as they see the fields again.
  useLayoutEffect(() => {
    const body = dialog.current?.querySelector('.dialog-body')
    if (!isHeld || !body) return
    const closing = new AbortController()
    const hold = (event: Event) => {
      if (event instanceof window.KeyboardEvent && event.key === 'Tab') return
      if ((event.target as Element).closest('[data-only-shows]')) return
      event.preventDefault()
      // Buttons between the fields, such as presets, fill them in.
      event.stopPropagation()
    }
    for (const event of ['beforeinput', 'keydown', 'mousedown', 'click'])
      body.addEventListener(event, hold, { capture: true, signal: closing.signal })
    return () => closing.abort()
  }, [dialog, isHeld])
}
