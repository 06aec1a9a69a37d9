import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { endChromium } from '../src/chromium/running.ts'
import { app, BrowserWindow, ipcMain, protocol } from '../src/index.ts'

const ROUND_TRIPS = 2000
const VOICES = 100
const FRAME_EVERY_MS = 20
const VOICE_FOR_MS = 4000

export default async function (): Promise<{ name: string; value: number; unit: string; aim?: string }[]> {
  const folder = mkdtempSync(path.join(tmpdir(), 'shell-bench-'))
  app.setPath('userData', folder)
  app.commandLine.appendSwitch('headless')
  app.on('window-all-closed', () => {})
  protocol.handle(
    'bench',
    () => new Response('<title>Bench</title>', { headers: { 'content-type': 'text/html' } }),
  )
  ipcMain.handle('echo', (_event, value) => value)
  await app.whenReady()
  const preload = fileURLToPath(new URL('../src/testing/bridge.ts', import.meta.url))
  const window = new BrowserWindow({ webPreferences: { preload } })
  await window.loadURL('bench://page/')

  const roundTrip = await measureRoundTrip(window)
  const voice = await measureVoice(window)
  await endChromium()
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  return [
    { name: 'a request there and back', value: roundTrip, unit: 'ms', aim: 'under 1' },
    { name: `${VOICES} voices to one page`, value: voice, unit: '% of one core', aim: 'under 5' },
  ]
}

function measureRoundTrip(window: BrowserWindow): Promise<number> {
  return inPage(
    window,
    `(async () => {
      const begin = performance.now()
      for (let asked = 0; asked < ${ROUND_TRIPS}; asked++) await bridge.invoke('echo', { asked })
      return (performance.now() - begin) / ${ROUND_TRIPS}
    })()`,
  )
}

async function measureVoice(window: BrowserWindow): Promise<number> {
  await inPage(window, `heard = 0; bridge.on('voice', (frame) => { heard += frame.data.length })`)
  const frames = Array.from({ length: VOICES }, (_, clientId) => ({
    clientId,
    codec: 4,
    data: new Uint8Array(120),
  }))
  const begin = performance.now()
  const before = process.cpuUsage()
  await new Promise<void>((resolve) => {
    const speaking = setInterval(() => {
      for (const frame of frames) window.webContents.send('voice', frame)
      if (performance.now() - begin < VOICE_FOR_MS) return
      clearInterval(speaking)
      resolve()
    }, FRAME_EVERY_MS)
  })
  const { user, system } = process.cpuUsage(before)
  const share = (user + system) / 1000 / (performance.now() - begin)
  if (!(await inPage(window, 'heard'))) throw new Error('The page has heard nothing.')
  return share * 100
}

async function inPage<T>(window: BrowserWindow, expression: string): Promise<T> {
  const options = { expression, awaitPromise: true, returnByValue: true }
  const { result } = await window.webContents.page.command<{ result: { value: T } }>(
    'Runtime.evaluate',
    options,
  )
  return result.value
}
