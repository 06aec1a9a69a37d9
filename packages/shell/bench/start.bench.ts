import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { findChromium } from '../src/chromium/find.ts'

const STARTS = 5
/** After the second frame, the first one is on the screen. */
const PAGE = `<script>requestAnimationFrame(() => requestAnimationFrame(() => fetch('/drawn')))</script>`

export default async function (): Promise<{ name: string; value: number; unit: string; aim?: string }[]> {
  const folder = mkdtempSync(path.join(tmpdir(), 'shell-bench-'))
  try {
    // The very first starts make the profiles.
    await startApplication(folder)
    await startBareChromium(folder)
    const ours: number[] = []
    const bare: number[] = []
    for (let start = 0; start < STARTS; start++) {
      ours.push(await startApplication(folder))
      bare.push(await startBareChromium(folder))
    }
    const ratio = median(ours) / median(bare)
    return [
      { name: 'start to first drawn page', value: median(ours), unit: 'ms' },
      { name: 'the same against bare Chromium', value: ratio, unit: 'times', aim: '1.3 or less' },
    ]
  } finally {
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}

async function startApplication(folder: string): Promise<number> {
  const begin = performance.now()
  const script = fileURLToPath(new URL('drawn-app.ts', import.meta.url))
  const env = {
    ...process.env,
    PAGE,
    USER_DATA: path.join(folder, 'ours'),
    // As an application does: without it, Node.js strips the types at each start.
    NODE_COMPILE_CACHE: path.join(folder, 'cache'),
  }
  const app = spawn(process.execPath, [script, '--headless'], { env, stdio: ['ignore', 'pipe', 'inherit'] })
  await once(app.stdout, 'data')
  const drawnAfter = performance.now() - begin
  await once(app, 'exit')
  return drawnAfter
}

async function startBareChromium(folder: string): Promise<number> {
  const begin = performance.now()
  const drawn = Promise.withResolvers<number>()
  const server = createServer(({ url }, response) => {
    if (url === '/drawn') drawn.resolve(performance.now() - begin)
    response.setHeader('content-type', 'text/html').end(PAGE)
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`
  const sandbox = process.getuid?.() === 0 ? ['--no-sandbox'] : []
  const profile = `--user-data-dir=${path.join(folder, 'bare')}`
  const chromium = spawn(findChromium()!, ['--headless', '--no-first-run', ...sandbox, profile, address], {
    stdio: 'ignore',
  })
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
