import { setTimeout as delay } from 'node:timers/promises'
import type { Row } from '@brondal/serving/records/rows.ts'
import { createSaving } from '@brondal/serving/records/saving.ts'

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
  const ending = new AbortController()
  const { signal } = ending
  let clearAway = async () => {}
  let clearing = Promise.resolve()
  let hasFailed = false
  const saveRows = createSaving(() => {
    const changes = look()
    clearAway = changes.clearAway
    return changes.rows
  }, write)

  const saving = (async () => {
    while (!signal.aborted) {
      await save()
      await delay(SAVE_EVERY_MS, undefined, { signal }).catch(() => {})
    }
    await save()
    await clearing
    if (hasFailed) await save()
    if (hasFailed) log('the last changes are lost')
  })()
  return () => {
    ending.abort()
    return saving
  }

  async function save(): Promise<void> {
    try {
      await saveRows()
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
