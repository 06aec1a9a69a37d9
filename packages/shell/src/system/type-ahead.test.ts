import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { endChromium } from '../chromium/running.ts'
import { app, BrowserWindow, protocol } from '../index.ts'
import { pageParts } from '../page-script.ts'
import { hasXvfb, openKeyboard, startXServer } from '../testing/x-display.ts'

const folder = mkdtempSync(path.join(tmpdir(), 'type-ahead-'))
/** The first key of the upper row. */
const Q = 24
const [TAB, ENTER] = [23, 36]
/** The key after the letters of that row. */
const ACCENT = 34
const DEAD_ACUTE = '\ufe51'
const PAGES: Record<string, string> = {
  main: 'Main',
  form: `<form onsubmit="title = this[0].value; return false"><input></form>
    <script>setTimeout(() => document.forms[0][0].focus(), 150)</script>`,
  steps: '<button autofocus onclick="nextSibling.focus()">Next</button><input>',
}
let server: Awaited<ReturnType<typeof startXServer>> | undefined

beforeAll(async () => {
  if (!hasXvfb) return
  server = await startXServer()
  vi.stubEnv('DISPLAY', server.display)
  app.setPath('userData', folder)
  app.on('window-all-closed', () => {})
  await app.whenReady()
  protocol.handle('small-app', ({ url }) => {
    return new Response(PAGES[url.split('/').at(-1)!], { headers: { 'content-type': 'text/html' } })
  })
})
afterAll(async () => {
  await endChromium()
  server?.close()
  rmSync(folder, { recursive: true, force: true, maxRetries: 10 })
})

async function openWindow(page: string): Promise<BrowserWindow> {
  const window = new BrowserWindow()
  await window.loadURL(`small-app://page/${page}`)
  window.focus()
  await soon(() => expect(window.isFocused()).toBe(true))
  return window
}

test.runIf(hasXvfb)('whoever has asked for a window and types on finds all of it there', async () => {
  const main = await openWindow('main')
  const keyboard = await openKeyboard()
  keyboard.setSymbol(ACCENT, DEAD_ACUTE)

  const form = new BrowserWindow({ parent: main, beginsWithField: true })
  const loaded = form.loadURL('small-app://page/form')
  await delay(10)
  // Nobody types faster than a message takes to the X server.
  await keyboard.othersAreHeard()
  for (let typed = 0; typed < 40; typed++) {
    if (typed % 10 === 2) keyboard.tap(ACCENT)
    keyboard.tap(Q + (typed % 10))
    await delay(10)
  }
  keyboard.tap(ENTER)
  await loaded
  const sent = () => form.webContents.evaluate('document.forms[0].title')
  await soon(async () => expect(await sent()).toBe('qwértyuiop'.repeat(4)))
})

test.runIf(hasXvfb)('from one window to the next, none has the focus for a moment', async () => {
  const unfocused = once(await openWindow('main'), 'blur').then(() => BrowserWindow.unfocusedForMs())
  await openWindow('main')
  expect(await unfocused).toBeLessThan(1000)
  expect(BrowserWindow.unfocusedForMs()).toBe(0)
})

test.runIf(hasXvfb)(
  'whoever confirms the first step and types on finds all of it in the next one',
  async () => {
    const { webContents } = await openWindow('steps')
    const keyboard = await openKeyboard()
    for (const key of [ENTER, Q, Q + 1, Q + 2]) {
      keyboard.tap(key)
      await delay(10)
    }
    await soon(async () =>
      expect(await webContents.evaluate('document.querySelector("input").value')).toBe('qwe'),
    )
  },
)

test.runIf(hasXvfb)(
  'what people type for a form that is still to come is done there, and forgotten when they go on to something else',
  async () => {
    const { webContents } = await openWindow('main')
    const keyboard = await openKeyboard()
    keyboard.setSymbol(ACCENT, DEAD_ACUTE)
    const { createEarlyLetters } = await pageParts()
    const choose = () =>
      webContents.evaluate(`{
        dispatchEvent(new PointerEvent('pointerdown'))
        release = early.holdLetters()
      }`)
    async function type(keys: number[], held: string) {
      for (const key of keys) keyboard.tap(key)
      await soon(async () => expect(await webContents.evaluate('early.heldLetters()')).toContain(held))
    }

    await webContents.evaluate(`early = (${createEarlyLetters})()`)
    await choose()
    await type([Q, Q + 1], 'qw')
    await choose()
    await type([Q + 3, TAB, ACCENT, Q + 2, Q + 4, ENTER], 'ét')
    await webContents.evaluate(`{
      document.body.innerHTML = '<form onsubmit="title = [this[0].value, this[1].value]; return false"><input><input>'
      document.forms[0][0].focus()
      release()
    }`)
    await soon(async () => expect(await webContents.evaluate('document.forms[0].title')).toBe('r,ét'))
  },
)
