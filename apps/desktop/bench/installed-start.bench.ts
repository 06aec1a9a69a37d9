/*
 * Installs a packaged client into a temporary folder and compares its start with that of the
 * checkout, from launch to first paint. The two have separate profiles, and their starts take
 * turns, so changes in the load of the machine reach both. Program, profiles and cache lie in one
 * folder, which is removed at the end.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { PRODUCT } from '@brondal/shared/product.ts'
import { installClient } from '../../../scripts/package/testing.ts'
import { type AppStart, newUserDataFolder, startApp } from '../src/testing/app-driver.ts'
import { firstDrawn } from './first-drawn.ts'

const STARTS = 5
/** By then the main window is there. */
const DRIVE_AFTER_MS = 2500

/** An installed client should open as fast as a checkout. */
export default async function (): Promise<{ name: string; value: number; unit: string; aim?: string }[]> {
  const place = mkdtempSync(join(tmpdir(), 'installed-'))
  const program = await installClient(join(place, 'client'))
  const folders = [join(place, PRODUCT.name), join(place, 'checkout')].map((folder) =>
    newUserDataFolder(folder),
  )
  const [installed = '', checkout = ''] = await Promise.all(folders)
  try {
    // It finds its compiled scripts by itself, while ours are told where.
    const env = { NODE_COMPILE_CACHE: undefined, XDG_CACHE_HOME: join(place, 'cache') }
    // Every installed start gets the same cache folder, so what the first one leaves there serves
    // those that are measured.
    const startInstalled = () => measureStart({ folder: installed, program, env })
    const startCheckout = () => measureStart({ folder: checkout })
    // The very first starts make the profiles.
    await startInstalled()
    await startCheckout()
    // Here "ours" holds the times of the installed client and "theirs" those of the checkout.
    // 1,100 ms against 1,000 ms gives 1.1.
    const [ours, theirs]: [number[], number[]] = [[], []]
    for (let start = 0; start < STARTS; start++) {
      ours.push(await startInstalled())
      theirs.push(await startCheckout())
    }
    return [
      { name: 'start of an installed client to its first drawn window', value: median(ours), unit: 'ms' },
      {
        name: 'against that of a checkout',
        value: median(ours) / median(theirs),
        unit: 'times',
        aim: '1.1 or less',
      },
    ]
  } finally {
    // Removal is tried again if files are still busy just after a close.
    rmSync(place, { recursive: true, force: true, maxRetries: 5 })
  }
}

async function measureStart(start: AppStart): Promise<number> {
  const begin = Date.now()
  // The delay comes after the spread, so it holds for both kinds of start.
  const app = await startApp({ ...start, driveAfterMs: DRIVE_AFTER_MS })
  const drawnAt = await firstDrawn(app.page)
  await app.close()
  return drawnAt - begin
}

function median(values: number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!
}
