import { mkdir, readFile, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { app } from '@brondal/shell/app.ts'
import { saveWholeFile } from '../../files/whole-file.ts'

/** All icons that were ever shown, of all servers. `key` names one of them. */
const pathOf = (key: string) =>
  join(app.getPath('userData'), 'icons', `${key.replace(/[^A-Za-z0-9._-]+/g, '_')}.bin`)

export const readStoredIcon = (key: string): Promise<Buffer | undefined> =>
  readFile(pathOf(key)).catch(() => undefined)

/** Where it cannot be kept, the server is asked again after the next start. */
export async function storeIcon(key: string, data: Buffer): Promise<void> {
  const path = pathOf(key)
  try {
    await mkdir(dirname(path), { recursive: true })
    await saveWholeFile(path, (target) => pipeline([data], target))
  } catch (error) {
    console.warn('[icons] could not be kept:', error)
  }
}

export const removeStoredIcon = (key: string): Promise<void> =>
  rm(pathOf(key), { force: true }).catch(() => {})
