import { app } from '@brondal/shell/index.ts'
import type { Application } from '../application/application.ts'
import { allSaved } from '../settings/save-json.ts'

const SHUTDOWN_WITHIN_MS = 5000

/**
 * However the program is ended, all that runs for the whole of it ends first, and what people have changed is kept.
 * `mayEnd` asks them, when it is they who end it.
 */
export function prepareEnd(mayEnd: () => Promise<boolean>): Pick<Application, 'ending' | 'atEnd' | 'quit'> {
  const ending = new AbortController()
  const ends: (() => Promise<unknown>)[] = []
  let isAsking = false

  app.on('before-quit', (event) => {
    // Whoever asks once more does not want to wait.
    if (ending.signal.aborted) return
    event.preventDefault()
    console.info('[main] quitting')
    ending.abort()
    void endAll(ends)
  })
  // Ctrl+C reaches us more than once: from the terminal, and from those who started us.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'])
    process.on(signal, () => ending.signal.aborted || app.quit())

  return {
    ending: ending.signal,
    atEnd: (end) => void ends.push(end),
    async quit() {
      if (isAsking) return
      isAsking = true
      try {
        if (await mayEnd()) app.quit()
      } finally {
        isAsking = false
      }
    },
  }
}

async function endAll(ends: readonly (() => Promise<unknown>)[]): Promise<void> {
  setTimeout(() => app.exit(0), SHUTDOWN_WITHIN_MS)
  for (const ended of await Promise.allSettled(ends.map((end) => Promise.try(end)))) {
    if (ended.status === 'rejected') console.warn('[main] something did not end in order:', ended.reason)
  }
  await allSaved()
  app.exit(0)
}
