/*
 * Draws the updater window from what `useUpdater` reports. The phase, a failure and `isRunning`
 * together decide whether people see the offer or the progress, and whether there is a second
 * button to start or retry. While an update runs, both buttons stay in place but do nothing. The
 * channel is the one thing that is sent over the bridge directly from here.
 */
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { UpdaterPhase, UpdaterStatus } from '@brondal/shared/updates/records.ts'
import { useState } from 'react'
import logo from '../../../../resources/brand/logo.svg'
import { brondalInvoke } from '../bridge/brondal.ts'
import { useEscape } from '../dialogs/escape.ts'
import { useFirstFocus } from '../dialogs/first-focus.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { routeParameters } from '../page/window-route.ts'
import { UpdateChannelRow } from './UpdateChannelRow.tsx'
import { UpdateProgress } from './UpdateProgress.tsx'
import '../dialogs/small-window.css'
import './updater.css'
import { useUpdater } from './use-updater.ts'

/** Tells whether there is a new version, and installs it with one click. */
export function ClientUpdaterWindow() {
  const t = useT()
  const { status, progress, failure, log, isRunning, check, start } = useUpdater()
  // Before the first status arrives the window looks as if it were checking.
  const phase = status?.phase ?? 'checking'
  // Compared with undefined because an empty `failure` is a failure too.
  const hasFailed = failure !== undefined || phase === 'error'
  // Only an explicit false forbids the update; a missing `canUpdate` does not.
  const canStart = phase === 'available' && status?.canUpdate !== false
  // A running update counts although its button does nothing then. If the button were removed, it
  // would lose the focus that people need for a retry.
  const hasAction = hasFailed || canStart || isRunning

  // Guards both Escape and the close button, so the window stays open during an update.
  const close = () => isRunning || window.close()
  useEscape(close)
  // Where the window has opened by itself, the next Enter was meant for another one.
  const [isAskedFor, setAskedFor] = useState(() => !routeParameters().has('unasked'))
  // Waits for the check to end, since only then is it known which button to focus. With
  // `available` that is the primary one, with `upToDate` the close button.
  useFirstFocus(hasAction ? '.primary' : 'footer button', isAskedFor && phase !== 'checking')

  // After this click the window may take the focus, even if it opened by itself. A retry only
  // checks again: people then start the update with another click.
  function act() {
    setAskedFor(true)
    return hasFailed ? check() : start()
  }

  // A failure with a text of its own replaces the offer by the failed progress. The phase `error`
  // alone keeps the offer and just adds the retry button.
  return (
    <main className="small-window updater">
      <title>{t('desktop.updaterWindowTitle')}</title>
      <img src={logo} alt={t('updater.logoAlt')} width={72} height={72} />
      {isRunning || failure !== undefined ? (
        <UpdateProgress {...progress} failure={failure} log={log} />
      ) : (
        <Offer phase={phase} {...status} />
      )}
      <footer>
        {/* Disabled, they would lose the keyboard. */}
        <button type="button" aria-disabled={isRunning} onClick={close}>
          {t(isRunning ? 'updater.pleaseWait' : 'updater.close')}
        </button>
        {hasAction && (
          <button
            type="button"
            className="primary"
            aria-disabled={isRunning}
            onClick={() => isRunning || act()}
          >
            {t(isRunning ? 'updater.loading' : hasFailed ? 'updater.retry' : 'updater.updateNow')}
          </button>
        )}
      </footer>
    </main>
  )
}

/**
 * Everything but `phase` may be missing, because there is no status at first. The version list
 * appears once either version is known.
 */
function Offer({
  phase,
  message,
  currentVersion,
  latestVersion,
  channel,
  releaseChannelEnabled,
}: Partial<UpdaterStatus> & { phase: UpdaterPhase }) {
  const t = useT()
  return (
    <>
      <StatusBox phase={phase} message={message} />
      {(currentVersion || latestVersion) && (
        <dl className="updater-versions selectable">
          <dt>{t('updater.yourVersion')}</dt>
          <dd>{currentVersion || '…'}</dd>
          {latestVersion && (
            <>
              <dt>{t('updater.newVersion')}</dt>
              <dd>{latestVersion}</dd>
            </>
          )}
        </dl>
      )}
      <details>
        <summary>{t('updater.advancedOptions')}</summary>
        <UpdateChannelRow
          channel={channel}
          releaseChannelEnabled={releaseChannelEnabled}
          onChoose={(channel) => brondalInvoke('updater.setChannel', channel).catch(() => {})}
        />
      </details>
    </>
  )
}

/**
 * `StatusBox` shows the texts for checking in a phase that has no entry here.
 */
const TITLES: Partial<Record<UpdaterPhase, TextKey>> = {
  checking: 'updater.checkingTitle',
  available: 'updater.availableTitle',
  upToDate: 'updater.upToDateTitle',
  unavailable: 'updater.unavailableTitle',
  error: 'updater.failed',
}
/** Where the main process says nothing of its own. */
const BODIES: Partial<Record<UpdaterPhase, TextKey>> = {
  upToDate: 'updater.upToDateBody',
  unavailable: 'updater.unavailableBody',
  error: 'updater.unavailableBody',
}

/**
 * An empty `message` falls back to the phase's own text as well. `unavailable` looks like an
 * error, but the window offers no retry for it.
 */
function StatusBox({ phase, message }: { phase: UpdaterPhase; message: string | undefined }) {
  const t = useT()
  const isBad = phase === 'error' || phase === 'unavailable'
  return (
    <section className="updater-status" role="status">
      <h1 className={isBad ? 'error' : undefined}>{t(TITLES[phase] ?? 'updater.checkingTitle')}</h1>
      <p className="selectable">{message || t(BODIES[phase] ?? 'updater.checkingBody')}</p>
    </section>
  )
}
