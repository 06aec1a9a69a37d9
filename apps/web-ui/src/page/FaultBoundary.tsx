import { Component, type ReactNode } from 'react'
import { brondalInvoke, isBrondalAvailable } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import './fault.css'

type Props = {
  /** What stands in its place. Usually a sentence, with a way to try again. */
  instead?: ReactNode
  children: ReactNode
}

/** What cannot be drawn takes only its own place along, and not the whole window. */
export class FaultBoundary extends Component<Props, { hasFailed: boolean }> {
  override state = { hasFailed: false }
  #hasRetried = false

  static getDerivedStateFromError = () => ({ hasFailed: true })

  override componentDidCatch(error: unknown): void {
    const text = error instanceof Error ? (error.stack ?? error.message) : String(error)
    if (isBrondalAvailable()) brondalInvoke('app.logPageFault', text).catch(() => {})
  }

  /** What did not load never will, until the page begins anew. The servers stay connected meanwhile. */
  readonly #retry = () => {
    if (this.#hasRetried) location.reload()
    this.#hasRetried = true
    this.setState({ hasFailed: false })
  }

  override render(): ReactNode {
    const { children, instead = <Fault onRetry={this.#retry} /> } = this.props
    return this.state.hasFailed ? instead : children
  }
}

function Fault({ onRetry }: { onRetry(): void }) {
  const t = useT()
  return (
    <section className="fault" role="alert">
      <p>{t('pages.notDrawn')}</p>
      <button type="button" onClick={onRetry}>
        {t('common.retry')}
      </button>
    </section>
  )
}
