import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DEFAULT_VIEW_PREFERENCES } from '@brondal/shared/preferences/defaults.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { endChromium } from '@brondal/shell/chromium/running.ts'
import { app, protocol } from '@brondal/shell/index.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { applyMainWindowLayoutMode, openMainWindow } from './main-window.ts'

const folder = mkdtempSync(join(tmpdir(), 'main-window-'))

beforeAll(async () => {
  app.setPath('userData', folder)
  app.commandLine.appendSwitch('headless')
  app.on('window-all-closed', () => {})
  protocol.handle('brd-app', () => new Response('Page'))
  await app.whenReady()
})
afterAll(async () => {
  await endChromium()
  rmSync(folder, { recursive: true, force: true })
})

test('the window gets its width back after the tree was alone in it, also when people maximise it meanwhile', async () => {
  const window = openMainWindow(DEFAULT_VIEW_PREFERENCES)
  const { page } = window.webContents
  const people = async (event: 'maximize' | 'unmaximize') => {
    const done = once(window, event)
    const { windowId } = await page.command<{ windowId: number }>('Browser.getWindowForTarget')
    const bounds = { windowState: event === 'maximize' ? 'maximized' : 'normal' }
    await page.command('Browser.setWindowBounds', { windowId, bounds })
    await done
  }
  const isWide = (width: number) => soon(() => expect(window.getSize()[0]).toBe(width))
  await soon(() => expect(window.getFrameSize()[1]).toBeGreaterThan(0))

  await people('maximize')
  applyMainWindowLayoutMode(window, 'tree-only')
  await isWide(480)
  await people('maximize')
  applyMainWindowLayoutMode(window, 'normal')
  await people('unmaximize')
  await isWide(1280)
})
