import { readFile } from 'node:fs/promises'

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
