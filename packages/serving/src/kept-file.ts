import { rename, writeFile } from 'node:fs/promises'

/**
 * Keeps what `read` says in a file, which is whole even after a crash. Each call writes down what has changed, and
 * resolves once everything so far is kept.
 */
export function keepInFile(file: string, read: () => string): () => Promise<void> {
  let written = ''
  let writing = Promise.resolve()
  let isNextWaiting = false

  return () => {
    // One writing is enough for all who ask before it begins. One that failed is no reason to give up the next.
    if (!isNextWaiting) writing = writing.catch(() => {}).then(write)
    isNextWaiting = true
    return writing
  }

  async function write(): Promise<void> {
    isNextWaiting = false
    const text = read()
    if (text === written) return
    await writeFile(`${file}.new`, text, { mode: 0o600, flush: true })
    await rename(`${file}.new`, file)
    written = text
  }
}
