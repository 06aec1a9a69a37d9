import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { UpdaterLogEntry, UpdaterProgress, UpdaterStatus } from '@brondal/shared/updates/records.ts'
import { useEffect, useState } from 'react'
import { brondalInvoke, brondalOn } from '../bridge/brondal.ts'
import { useI18n } from '../i18n/I18nProvider.tsx'

const RUNNING: readonly UpdaterStatus['phase'][] = ['downloading', 'ready', 'installing']

/** Follows the main process, which has all that is to know of an update. Another window may have started it. */
export function useUpdater() {
  const { t, locale } = useI18n()
  const [status, setStatus] = useState<UpdaterStatus>()
  const [progress, setProgress] = useState<UpdaterProgress>({ message: '', progress: 0 })
  /** What went wrong with an update. A check that has failed is a status of its own. */
  const [failure, setFailure] = useState<string>()
  const [log, setLog] = useState<UpdaterLogEntry[]>([])

  useEffect(() => {
    const subscriptions = [
      brondalOn('updater.statusChanged', (status) => {
        setStatus(status)
        if (status.phase !== 'error') setFailure(undefined)
      }),
      brondalOn('updater.progressed', setProgress),
      brondalOn('updater.logged', (entry) => setLog((log) => [...log, ...linesOf(entry)])),
      brondalOn('updater.failed', ({ error = '' }) => setFailure(error)),
    ]
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe()
    }
  }, [])

  // The main process says some of it in the language of that moment.
  useEffect(() => {
    check()
  }, [locale])

  async function check() {
    setFailure(undefined)
    try {
      setStatus(await brondalInvoke('updater.refresh'))
    } catch {
      const message = t('updater.apiUnreachable')
      setStatus((known) => ({ currentVersion: '', currentTimestamp: 0, ...known, phase: 'error', message }))
    }
  }

  async function start() {
    setLog([])
    setProgress({ message: t('updater.progressDownloading'), progress: 0 })
    setStatus((known) => known && { ...known, phase: 'downloading' })
    try {
      await brondalInvoke('updater.download')
    } catch (error) {
      setFailure(errorText(error))
    }
  }

  const isRunning = failure === undefined && status !== undefined && RUNNING.includes(status.phase)
  return { status, progress, failure, log, isRunning, check, start }
}

/** Each with its time. */
function linesOf({ type, message }: UpdaterLogEntry): UpdaterLogEntry[] {
  const time = new Date().toTimeString().slice(0, 8)
  return message.split('\n').map((line) => ({ type, message: `<${time}> ${line}` }))
}
