import { errorText } from '@brondal/shared/errors/error-text.ts'
import { type FormEvent, type ReactNode, useState } from 'react'
import { useEscape } from '../../dialogs/escape.ts'
import { useFirstFocus } from '../../dialogs/first-focus.ts'
import { useT } from '../../i18n/I18nProvider.tsx'
import './group-window.css'

/** A small window that does what `act` says and closes. What fails is told in it, and everything typed stays. */
export function GroupWindow({
  title,
  act,
  onConfirm,
  children,
}: {
  title: string
  /** Without it, people can only close the window. */
  act?: string
  onConfirm?(): Promise<unknown>
  children: ReactNode
}) {
  const t = useT()
  const [isBusy, setBusy] = useState(false)
  const [error, setError] = useState('')
  useEscape(() => window.close())
  useFirstFocus('input, [role="grid"]')

  async function confirm(event: FormEvent) {
    event.preventDefault()
    if (isBusy || !onConfirm) return
    setBusy(true)
    setError('')
    try {
      await onConfirm()
      window.close()
    } catch (failure) {
      setError(errorText(failure))
    }
    setBusy(false)
  }

  return (
    <form className="group-window" onSubmit={confirm}>
      <title>{title}</title>
      {children}
      {error && (
        <p className="error selectable" role="alert">
          {error}
        </p>
      )}
      <footer>
        <button type="button" aria-disabled={isBusy} onClick={() => isBusy || window.close()}>
          {t(act ? 'common.cancel' : 'common.close')}
        </button>
        {act && (
          // Disabled, it would lose the keyboard.
          <button type="submit" className="primary" aria-disabled={isBusy}>
            {act}
          </button>
        )}
      </footer>
    </form>
  )
}
