import type { Row } from './rows.ts'

/**
 * Writes down what has changed, and resolves once everything so far is kept. What could not be written, as on a full disk,
 * goes with the next changes.
 */
export function createSaving(
  changes: () => Iterable<Row>,
  write: (rows: Row[]) => Promise<void>,
): () => Promise<void> {
  const unsaved = new Map<number, Row>()
  let saving = Promise.resolve()
  let isNextWaiting = false

  return () => {
    // One writing is enough for all who ask before it begins. One that failed is no reason to give up the next.
    if (!isNextWaiting) saving = saving.catch(() => {}).then(save)
    isNextWaiting = true
    return saving
  }

  async function save(): Promise<void> {
    isNextWaiting = false
    for (const row of changes()) unsaved.set(row.number, row)
    if (unsaved.size > 0) await write([...unsaved.values()])
    unsaved.clear()
  }
}
