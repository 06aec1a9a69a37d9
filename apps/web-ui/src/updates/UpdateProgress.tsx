/*
 * Draws the progress bar of an update, and after a failure the same bar marked as failed with the
 * error and the log below it. It only shows what it is given; whether the details are open is its
 * one piece of state.
 */
import type { UpdaterLogEntry, UpdaterProgress } from '@brondal/shared/updates/records.ts'
import { useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'

/** How far the update is, or what has ended it. */
export function UpdateProgress({
  message,
  progress,
  failure,
  log,
}: UpdaterProgress & { failure: string | undefined; log: readonly UpdaterLogEntry[] }) {
  const t = useT()
  // An empty text is a failure as well, and is then shown as an unknown error.
  const hasFailed = failure !== undefined
  // `progress` is a fraction: 0.424 becomes 42. A failed update fills the bar to 100, wherever it
  // stopped.
  const percent = Math.round((hasFailed ? 1 : progress) * 100)
  return (
    <>
      <section className="updater-status">
        <p role="status">{hasFailed ? t('updater.errorBody') : message || t('updater.preparing')}</p>
        <div className={hasFailed ? 'updater-bar failed' : 'updater-bar'}>
          <progress max={100} value={percent} aria-label={t('updater.progressDownloading')} />
          <span aria-hidden>{percent} %</span>
        </div>
        {!hasFailed && <p className="muted">{t('updater.willRestart')}</p>}
      </section>
      {hasFailed && <Details failure={failure || t('updater.unknownError')} log={log} />}
    </>
  )
}

function Details({ failure, log }: { failure: string; log: readonly UpdaterLogEntry[] }) {
  const t = useT()
  // Open from the start, so that people see the error at once. The browser opens and closes the
  // element itself, and `onToggle` copies that here to keep the summary's text right.
  const [isOpen, open] = useState(true)
  return (
    <details open={isOpen} onToggle={({ currentTarget }) => open(currentTarget.open)}>
      <summary>{t(isOpen ? 'updater.hideDetails' : 'updater.showDetails')}</summary>
      <ErrorMessage>{t('updater.failedDetail', { error: failure })}</ErrorMessage>
      {log.length > 0 && (
        <pre className="selectable">
          {log.map(({ type, message }, place) => (
            <span key={place} className={type === 'error' ? 'error' : undefined}>
              {place > 0 && '\n'}
              {message}
            </span>
          ))}
        </pre>
      )}
    </details>
  )
}
