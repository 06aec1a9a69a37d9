/*
 * Times starts of the app with and without the catching of crashes, then kills the app and times
 * the way to the first paint of the crash page. All runs use the same profile folder, so they go
 * strictly one after another.
 */
import { once } from 'node:events'
import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { connectTo, newUserDataFolder, startApp } from '../src/testing/app-driver.ts'
import { firstDrawn } from './first-drawn.ts'

const STARTS = 7
const CRASHES = 3
/** By then the main window is there. */
const DRIVE_AFTER_MS = 2500

/** People pay for the watcher at each start, and wait for the crash window when they are annoyed already. */
export default async function measure() {
  const folder = await newUserDataFolder()
  try {
    // The very first start makes the profile.
    await start(folder, false)
    const watched: number[] = []
    const alone: number[] = []
    for (let at = 0; at < STARTS; at++) {
      // Both kinds take turns, so a machine that gets slower or faster meanwhile affects them
      // alike.
      alone.push(await start(folder, false))
      watched.push(await start(folder, true))
    }
    const crashes: number[] = []
    for (let at = 0; at < CRASHES; at++) crashes.push(await crash(folder))
    return [
      {
        name: 'the start with the watcher, against that without',
        value: median(watched) - median(alone),
        unit: 'ms',
        aim: '10 or less',
      },
      {
        name: 'from a crash to the crash page',
        value: median(crashes),
        unit: 'ms',
        aim: 'less than 3000',
      },
    ]
  } finally {
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}

async function start(folder: string, catchesCrashes: boolean): Promise<number> {
  // The page gives its first paint in ms since 1970, so the start has to be read from the same
  // clock and not from performance.now().
  const begin = Date.now()
  const app = await startApp({ folder, catchesCrashes, driveAfterMs: DRIVE_AFTER_MS })
  const drawnAt = await firstDrawn(app.page)
  await app.close()
  return drawnAt - begin
}

async function crash(folder: string): Promise<number> {
  const app = await startApp({ folder, catchesCrashes: true })
  await firstDrawn(app.page)
  const begin = Date.now()
  app.process.kill('SIGSEGV')
  // The listener is added in the same turn as the kill, so the exit cannot slip by.
  await once(app.process, 'exit')
  // The crash page is in another browser than the one that died, and that is found by its own
  // folder inside the profile.
  const browser = await connectTo(join(folder, 'crash_window'))
  const target = await browser.waitForTarget((target) => target.url().endsWith('/index.html'))
  const drawnAt = await firstDrawn((await target.page())!)
  await browser.close()
  await app.close()
  return drawnAt - begin
}

/**
 * Sorts a copy and takes the middle: index 3 of seven starts, index 1 of three crashes.
 */
const median = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!
