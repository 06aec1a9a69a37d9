import { setTimeout as delay } from 'node:timers/promises'
import type { Row } from './rows.ts'

/** What has been answered for a second outlasts the server, however it ends. */
export const SAVE_EVERY_MS = 500

type Changes = {
  rows: Iterable<Row>
  /** Removes the contents that no row names any more, and looks how much room there is. */
  clearAway(): Promise<void>
}

/** Writes down what has changed, again and again. Returns how to end that, with all that is left. */
export function keepSaving(
  look: () => Changes,
  write: (rows: Row[]) => Promise<void>,
  log: (text: string) => void,
  failed = (_isAgain: boolean) => {},
): () => Promise<void> {
  const unsaved = new Map<number, Row>()
  const ending = new AbortController()
  const { signal } = ending
  let clearing = Promise.resolve()
  let hasFailed = false

  const saving = (async () => {
    while (!signal.aborted) {
      await save()
      await delay(SAVE_EVERY_MS, undefined, { signal }).catch(() => {})
    }
    await save()
    await clearing
    if (unsaved.size > 0) await save()
    if (unsaved.size > 0) log('the last changes are lost')
  })()
  return () => {
    ending.abort()
    return saving
  }

  async function save(): Promise<void> {
    const { rows, clearAway } = look()
    try {
      for (const row of rows) unsaved.set(row.number, row)
      if (unsaved.size > 0) await write([...unsaved.values()])
      unsaved.clear()
      if (hasFailed) log('all changes are saved again')
      hasFailed = false
    } catch (error) {
      if (!hasFailed) log(`changes are not saved at the moment, and the server goes on trying: ${error}`)
      failed(hasFailed)
      hasFailed = true
    }
    // Also where nothing could be written: a full disk needs the room.
    clearing = clearing.then(clearAway)
  }
}
