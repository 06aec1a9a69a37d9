import { mkdir, readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { app } from '@brondal/shell/app.ts'
import { saveWholeFile } from '../../files/whole-file.ts'

/** All icons that were ever shown, of all servers. */
const folder = () => join(app.getPath('userData'), 'server-icons')
/** By the ids that servers claim, so one may have given its icons to another. */
const olderFolder = () => join(app.getPath('userData'), 'icons')

/** `key` names one of them. */
const pathOf = (key: string) => join(folder(), `${key}.bin`)

export const readStoredIcon = (key: string): Promise<Buffer | undefined> =>
  readFile(pathOf(key)).catch(() => undefined)

/** Where it cannot be kept, the server is asked again after the next start. */
export async function storeIcon(key: string, data: Buffer): Promise<void> {
  try {
    await rm(olderFolder(), { recursive: true, force: true })
    await mkdir(folder(), { recursive: true })
    await saveWholeFile(pathOf(key), (target) => pipeline([data], target))
  } catch (error) {
    console.warn('[icons] could not be kept:', error)
  }
}

export const removeStoredIcon = (key: string): Promise<void> =>
  rm(pathOf(key), { force: true }).catch(() => {})
