import { errorText } from '@brondal/shared/errors/error-text.ts'
import { type FormEvent, type ReactNode, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { WindowTitle } from '../page/WindowTitle.tsx'
import { useEscape } from './escape.ts'
import { useFirstFocus } from './first-focus.ts'
import './small-window.css'

/** A small window that does what `act` says and closes. What fails is told in it, and everything typed stays. */
export function SmallWindow({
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
    <main>
      <form className="small-window" onSubmit={confirm}>
        <WindowTitle>{title}</WindowTitle>
        {children}
        <ErrorMessage>{error}</ErrorMessage>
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
    </main>
  )
}
