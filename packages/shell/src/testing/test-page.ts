import puppeteer from 'puppeteer-core'
import type { BrowserWindow } from '../browser-window.ts'
import { findChromium } from '../chromium/find.ts'

/** For tests: a page in a Chromium, `headless` without display, and the little of a window that drawing in it needs. */
export async function openTestPage({ headless = true } = {}) {
  const browser = await puppeteer.launch({
    headless,
    executablePath: findChromium(),
    // It ends with this process, also when that is killed.
    pipe: true,
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  })
  const [page = await browser.newPage()] = await browser.pages()
  const devTools = await page.createCDPSession()

  async function evaluate(expression: string) {
    const { frameTree } = await devTools.send('Page.getFrameTree')
    const world = { frameId: frameTree.frame.id, worldName: 'shell' }
    const { executionContextId: contextId } = await devTools.send('Page.createIsolatedWorld', world)
    const options = { contextId, awaitPromise: true, returnByValue: true }
    const { result, exceptionDetails } = await devTools.send('Runtime.evaluate', { expression, ...options })
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description)
    return result.value
  }
  return {
    page,
    window: { webContents: { evaluate } } as unknown as BrowserWindow,
    close: () => browser.close(),
  }
}
