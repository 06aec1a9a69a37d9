import { fork, spawn } from 'node:child_process'
import { once } from 'node:events'
import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { newUserDataFolder, startApp } from '../src/testing/app-driver.ts'
import { firstDrawn } from './first-drawn.ts'

const STARTS = 5
/** By then the main window is there. */
const DRIVE_AFTER_MS = 2500

/** The icon must not hold up the window. */
export default async function measure() {
  const screen = spawn('Xvfb', ['-displayfd', '3', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  })
  const panel = fork(join(import.meta.dirname, 'tray-panel.ts'))
  const folder = await newUserDataFolder()
  try {
    const [[address], [number]] = await Promise.all([once(panel, 'message'), once(screen.stdio[3]!, 'data')])
    const DISPLAY = `:${String(number).trim()}`

    async function start(bus: string): Promise<number> {
      const begin = Date.now()
      const env = { DISPLAY, DBUS_SESSION_BUS_ADDRESS: bus }
      const app = await startApp({ folder, env, driveAfterMs: DRIVE_AFTER_MS })
      const drawnAt = await firstDrawn(app.page)
      await app.close()
      return drawnAt - begin
    }

    // The very first start makes the profile.
    await start('')
    const without: number[] = []
    const beside: number[] = []
    for (let at = 0; at < STARTS; at++) {
      without.push(await start(''))
      beside.push(await start(String(address)))
    }
    return [
      { name: 'the first window with a tray beside it', value: median(beside), unit: 'ms' },
      {
        name: 'against that without',
        value: median(beside) / median(without),
        unit: 'times',
        aim: '1.05 or less',
      },
    ]
  } finally {
    panel.kill()
    screen.kill()
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}

function median(values: number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!
}
