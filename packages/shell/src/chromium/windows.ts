import { EventEmitter, once } from 'node:events'
import { windowOf } from '../addresses.ts'
import type { Attached, DevToolsSession } from './devtools.ts'
import { type LaunchSettings, openThroughSecondStart } from './launch.ts'
import type { Page } from './page.ts'
import { findPlace } from './window-frame.ts'
import { type Arrival, windowStart } from './window-start.ts'

/** The open pages by what Chromium calls them. */
const pages = new Map<string, Page>()
/** A page has come, can open others, or has gone. */
const changes = new EventEmitter<{ change: [] }>()
let hadPages = false

/** Follows which windows come, and hands each to those who wait for it. */
export function followWindows(browser: DevToolsSession): void {
  hadPages = false
  browser.on('Target.attachedToTarget', ({ session, targetInfo }: Attached) => {
    const { targetId, openerId = '' } = targetInfo
    const opener = pages.get(openerId)
    const child = opener?.openingChildren.shift()
    const isUnderWay = windowOf(targetInfo.url) !== undefined
    const arrival = { browser, session, targetId, isUnderWay, staysBlank: child?.address === 'about:blank' }
    const window = windowOf(child?.address ?? targetInfo.url)
    if (window !== undefined) windowStart(window).arrival.resolve(arrival)
    else if (opener && child) opener.emit('child', arrival, child)
    // Only a foreign frame in the page opens windows without a word.
    else if (opener) refuseWindow(arrival)
    // A window that somebody opened from outside, such as the page inspector, is not ours to prepare.
    else arrival.session.command('Runtime.runIfWaitingForDebugger').catch(() => {})
  })
  browser.on('Target.targetInfoChanged', ({ targetInfo }: Attached) => {
    pages.get(targetInfo.targetId)?.emit('titled', targetInfo.title)
  })
}

/** Whoever has opened the window waits for it, so there is one, which goes at once. */
export function refuseWindow({ session }: Arrival): void {
  for (const command of ['Runtime.runIfWaitingForDebugger', 'Page.close']) {
    session.command(command).catch(() => {})
  }
}

export function addPage(targetId: string, page: Page): void {
  hadPages = true
  pages.set(targetId, page)
  page.on('ready', () => changes.emit('change'))
  page.once('gone', () => {
    pages.delete(targetId)
    changes.emit('change')
  })
  changes.emit('change')
}

export function isLastWindowClosed(): boolean {
  return hadPages && pages.size === 0
}

/**
 * Opens a further window, which arrives at `windowStart`. Answers false when the last one has just closed: without
 * a window, Chromium ends.
 */
export async function openWindow(settings: LaunchSettings, browser: DevToolsSession): Promise<boolean> {
  const { headless, address, partition } = settings
  if (headless) {
    const storage = partition && { browserContextId: await storageOf(partition, browser) }
    await browser.command('Target.createTarget', { url: address, newWindow: true, ...storage })
    return true
  }
  // Much faster than a second start.
  const opener = await findOpener(partition)
  if (opener) await openPopup(address, opener)
  else if (isLastWindowClosed()) return false
  else openThroughSecondStart(settings)
  return true
}

async function openPopup(address: string, opener: Page): Promise<void> {
  const { place } = await windowStart(windowOf(address)!).look.promise
  const { x, y, width, height } = await findPlace(place, opener)
  const features = `popup,noopener,left=${x},top=${y},width=${width},height=${height}`
  await opener.evaluate(`void open(${JSON.stringify(address)}, '_blank', '${features}')`)
}

const storages = new Map<string, Promise<string>>()

/** Without a display Chromium knows one kept storage only. The others last as long as it runs. */
function storageOf(partition: string, browser: DevToolsSession): Promise<string> {
  const known = storages.get(partition)
  if (known) return known
  const created = browser.command<{ browserContextId: string }>('Target.createBrowserContext')
  const storage = created.then(({ browserContextId }) => browserContextId)
  storages.set(partition, storage)
  return storage
}

/** A page of ours with the same storage: only such a one opens windows without an address bar. */
async function findOpener(partition: string): Promise<Page | undefined> {
  for (;;) {
    const possible = [...pages.values()].filter(
      (page) => page.partition === partition && !page.isForeign && !page.isCrashed,
    )
    const ready = possible.find((page) => page.isReady)
    if (ready || (hadPages && possible.length === 0)) return ready
    await once(changes, 'change')
  }
}
