import { open, readFile, rename, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'

/** Nothing where there is no file yet. One that is damaged may be all that is left, so nobody goes on without it. */
export async function readKeptFile<Kept>(
  file: string,
  read: (text: string) => Kept,
): Promise<Kept | undefined> {
  try {
    return read(await readFile(file, 'utf8'))
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
    throw new Error(
      `${file} cannot be read: ${(error as Error).message}. Put a copy in its place, or take it away to begin anew.`,
      { cause: error },
    )
  }
}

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
    await flushFolder(dirname(file)).catch(() => {})
    written = text
  }
}

/** Only then does a new name outlast a power cut. Some systems cannot do it, and keep the name all the same. */
export async function flushFolder(path: string): Promise<void> {
  await using folder = await open(path)
  await folder.sync()
}
