import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { findChromium } from '@brondal/shell/chromium/find.ts'
import { newSoundServer } from '../../../scripts/pulseaudio.ts'
import { newUserDataFolder, startApp } from '../src/testing/app-driver.ts'
import { FIRST_DRAWN, firstDrawn } from './first-drawn.ts'

const STARTS = 5
/** By then the main window is there. */
const DRIVE_AFTER_MS = 2500

export default async function (): Promise<{ name: string; value: number; unit: string; aim?: string }[]> {
  const ourFolder = await newUserDataFolder()
  const bareFolder = await newUserDataFolder()
  const hungSound = newSoundServer()
  await hungSound.start()
  await hungSound.signal('SIGSTOP')
  try {
    // The very first starts make the profiles.
    await startApplication(ourFolder)
    await startBareChromium(bareFolder)
    const ours: number[] = []
    const silent: number[] = []
    const bare: number[] = []
    for (let start = 0; start < STARTS; start++) {
      ours.push(await startApplication(ourFolder))
      silent.push(await startApplication(ourFolder, { PULSE_SERVER: hungSound.address }))
      bare.push(await startBareChromium(bareFolder))
    }
    const ratio = median(ours) / median(bare)
    return [
      { name: 'start to first drawn main window', value: median(ours), unit: 'ms' },
      {
        name: 'with a sound system that hangs, against that',
        value: median(silent) / median(ours),
        unit: 'times',
        aim: '1.1 or less',
      },
      { name: 'the start against bare Chromium', value: ratio, unit: 'times', aim: '1.3 or less' },
    ]
  } finally {
    await hungSound.close()
    for (const folder of [ourFolder, bareFolder])
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}

async function startApplication(folder: string, env: NodeJS.ProcessEnv = {}): Promise<number> {
  const begin = Date.now()
  const app = await startApp({ folder, env, driveAfterMs: DRIVE_AFTER_MS })
  const drawnAt = await firstDrawn(app.page)
  await app.close()
  return drawnAt - begin
}

async function startBareChromium(folder: string): Promise<number> {
  const begin = Date.now()
  const drawn = Promise.withResolvers<number>()
  const server = createServer(({ url }, response) => {
    if (url?.startsWith('/drawn?')) drawn.resolve(Number(url.slice('/drawn?'.length)) - begin)
    const report = `${FIRST_DRAWN}.then((at) => fetch('/drawn?' + at))`
    response.setHeader('content-type', 'text/html').end(`<p>.</p><script>${report}</script>`)
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`
  const sandbox = process.getuid?.() === 0 ? ['--no-sandbox'] : []
  const options = ['--headless', '--no-first-run', ...sandbox, `--user-data-dir=${folder}`, address]
  const chromium = spawn(findChromium()!, options, { stdio: 'ignore' })
  const drawnAfter = await drawn.promise
  chromium.kill()
  await once(chromium, 'exit')
  server.close()
  server.closeAllConnections()
  return drawnAfter
}

function median(values: number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!
}
