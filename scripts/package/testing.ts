import type { KeyObject } from 'node:crypto'
import { existsSync, globSync, readdirSync, statSync } from 'node:fs'
import { cp, mkdir, mkdtemp, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { setTimeout as delay } from 'node:timers/promises'
import { buildClient, clientIn, programIn, stampClient } from './client.ts'
import { loadOrMakeMakerKey } from './maker-key.ts'
import { offerUpdate } from './offer.ts'
import { newStamp } from './stamp.ts'

// Tests install and update the real client. It is built once for all of them, as long as nothing of it changes.

const ROOT = join(import.meta.dirname, '../..')
const CACHE = join(ROOT, 'node_modules/.cache/clients')

/** Puts a client into a folder that does not exist yet, as people do by unpacking it. Answers its program. */
export async function installClient(folder: string, version = '2.0.0'): Promise<string> {
  const unpacked = await unpackClient(folder, version)
  await rename(clientIn(unpacked), folder)
  await rm(unpacked, { recursive: true })
  return programIn(folder)
}

/** Packs a client into the `updatesFolder` of a community server. Installed ones accept it. Answers the package. */
export async function offerClient(
  updatesFolder: string,
  version: string,
  communityUrl: string,
): Promise<string> {
  const unpacked = await unpackClient(updatesFolder, version)
  try {
    return await offerUpdate(unpacked, updatesFolder, { makerKey: testKey(), communityUrl, level: 0 })
  } finally {
    await rm(unpacked, { recursive: true })
  }
}

/** What a package of that version holds, in a new folder beside the given one. */
async function unpackClient(beside: string, version: string): Promise<string> {
  const built = await buildOnce()
  const folder = await mkdtemp(`${beside}-`)
  await cp(built, folder, { recursive: true, verbatimSymlinks: true })
  await stampClient(folder, newStamp(version))
  return folder
}

const testKey = (): KeyObject => loadOrMakeMakerKey(join(CACHE, 'update-key.pem'))

async function buildOnce(): Promise<string> {
  const folder = join(CACHE, `built-${newestSource()}`)
  await mkdir(CACHE, { recursive: true })
  const unlock = await lock()
  try {
    if (existsSync(folder)) return folder
    const building = join(CACHE, 'building')
    await rm(building, { recursive: true, force: true })
    await buildClient(building, { makerKey: testKey(), communityUrl: '' })
    await rename(building, folder)
    // The last one may still be in use.
    const old = readdirSync(CACHE).filter((name) => name.startsWith('built-'))
    for (const name of old.sort().slice(0, -2)) await rm(join(CACHE, name), { recursive: true })
    return folder
  } finally {
    unlock()
  }
}

function newestSource(): number {
  const sources = '{apps/desktop/src,apps/web-ui/dist,natives,packages/*,resources,scripts/package}/**'
  const files = globSync(sources, { cwd: ROOT, exclude: (name) => /node_modules|\.test\./.test(name) })
  const times = ['package-lock.json', ...files].map(
    // Somebody may be at work on them.
    (file) => statSync(join(ROOT, file), { throwIfNoEntry: false })?.mtimeMs ?? 0,
  )
  return Math.floor(Math.max(...times))
}

/** Several tests may want the first client at the same moment. This lock ends with its process, however that ends. */
async function lock(): Promise<() => void> {
  const database = new DatabaseSync(join(CACHE, 'lock'))
  for (;;) {
    try {
      database.exec('PRAGMA journal_mode = OFF; BEGIN EXCLUSIVE')
      return () => database.close()
    } catch (error) {
      if (!/locked/.test((error as Error).message)) throw error
      await delay(100)
    }
  }
}
