import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { endChromium } from '../chromium/running.ts'
import { app, BrowserWindow, protocol } from '../index.ts'
import { hasXvfb, openKeyboard, startXServer } from '../testing/x-display.ts'

const folder = mkdtempSync(path.join(tmpdir(), 'type-ahead-'))
/** The first key of the upper row. */
const Q = 24
const ENTER = 36
const FORM = '<form onsubmit="title = this[0].value; return false"><input autofocus></form>'
let server: Awaited<ReturnType<typeof startXServer>> | undefined

beforeAll(async () => {
  if (!hasXvfb) return
  server = await startXServer()
  vi.stubEnv('DISPLAY', server.display)
  app.setPath('userData', folder)
  app.on('window-all-closed', () => {})
  await app.whenReady()
  protocol.handle('small-app', ({ url }) => {
    const headers = { 'content-type': 'text/html' }
    return new Response(url.endsWith('form') ? FORM : 'Main', { headers })
  })
})
afterAll(async () => {
  await endChromium()
  server?.close()
  rmSync(folder, { recursive: true, force: true, maxRetries: 10 })
})

test.runIf(hasXvfb)('whoever has asked for a window and types on finds all of it there', async () => {
  const main = new BrowserWindow()
  await main.loadURL('small-app://page/')
  main.focus()
  await soon(() => expect(main.isFocused()).toBe(true))
  const keyboard = await openKeyboard()

  const form = new BrowserWindow({ parent: main })
  const loaded = form.loadURL('small-app://page/form')
  await delay(10)
  // Nobody types faster than a message takes to the X server.
  await keyboard.othersAreHeard()
  for (let typed = 0; typed < 40; typed++) {
    keyboard.tap(Q + (typed % 10))
    await delay(10)
  }
  keyboard.tap(ENTER)
  await loaded
  const sent = () => form.webContents.evaluate('document.forms[0].title')
  await soon(async () => expect(await sent()).toBe('qwertyuiop'.repeat(4)))
})
