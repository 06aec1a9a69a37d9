import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

export const SCRIPTS_PREFIX = 'brd2-update-'

/**
 * For scripts that go on when we have ended, and then remove their folder. Nobody else may write there: the
 * administrator runs one of them. It is removed here if `start` fails.
 */
export async function inScriptFolder(start: (folder: string) => Promise<void>): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), SCRIPTS_PREFIX))
  try {
    await start(folder)
  } catch (error) {
    await rm(folder, { recursive: true, force: true })
    throw error
  }
}

export const writeScript = (path: string, text: string) => writeFile(path, text, { mode: 0o700 })
