import { setTimeout as delay } from 'node:timers/promises'
import { startApp } from '../src/testing/app-driver.ts'
import { startFullServer } from './voice-server-thread.ts'

const CLIENTS = 10_000
const TALKERS = 50
const SECONDS = 4

/** Somebody's details are shown while others beside them start and stop talking. */
export default async function () {
  // 9,950 who are silent and 50 who talk make the 10,000.
  const server = await startFullServer({ channels: 500, clients: CLIENTS - TALKERS, talkers: TALKERS })
  const app = await startApp()
  const { page } = app
  try {
    // This takes effect with the next document, hence the reload.
    await page.evaluateOnNewDocument(countDrawings)
    await page.reload()
    await page.waitForSelector('.app-main')
    await page.evaluate(connect, { address: `127.0.0.1:${server.port}`, nickname: 'Ada' })
    await page.locator('::-p-aria(Talker 0[role="treeitem"])').click()
    await page.waitForSelector('.info-panel ::-p-text(Talker 0)')
    // What is asked about them has come by then.
    await delay(3000)
    const before = await page.evaluate(() => ({ ...window.drawings }))
    await delay(SECONDS * 1000)
    const after = await page.evaluate(() => ({ ...window.drawings }))
    return [
      {
        name: `${TALKERS} of ${CLIENTS} people talk: the info panel is drawn anew`,
        value: (after.infoPanel - before.infoPanel) / SECONDS,
        unit: 'times a second',
        aim: 'at most 1, as its clock goes on',
      },
      {
        name: 'the page is, for their lamps',
        value: (after.page - before.page) / SECONDS,
        unit: 'times a second',
      },
    ]
  } finally {
    await app.close()
    await server.close()
  }
}
const connect = (request: object) => window.brondal.invoke('connection.connect', request)

/** Runs in the page: React tells its developer tools what it has drawn, if there are any. */
function countDrawings(): void {
  window.drawings = { page: 0, infoPanel: 0 }
  const isDrawn = (now: Fiber, before: Fiber | null, isInPanel: boolean): boolean => {
    // What React keeps as it was, it has not looked at.
    if (now === before) return false
    // Whatever lies below the panel inherits this. A missing class name becomes the text
    // "undefined", which does not match.
    const isPanel = isInPanel || String(now.memoizedProps?.className).includes('info-panel')
    const PERFORMED_WORK = 1
    // The flag is set when a component's function has really run. Plain elements have a string as
    // their type and do not count.
    if (isPanel && typeof now.type === 'function' && now.flags & PERFORMED_WORK) return true
    // The same first child as before means that React passed over everything below, so there is
    // nothing to look for.
    if (now.child === before?.child) return false
    for (let child = now.child; child; child = child.sibling) {
      // The alternate is the child as it was before, or null if it is new. The first hit ends the
      // search, so a commit counts once at most.
      if (isDrawn(child, child.alternate, isPanel)) return true
    }
    return false
  }
  window.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
    supportsFiber: true,
    // React hands this number back as the first argument of later calls, where it is ignored.
    inject: () => 1,
    onCommitFiberUnmount() {},
    onCommitFiberRoot(_id, { current }) {
      window.drawings.page += 1
      if (isDrawn(current, current.alternate, false)) window.drawings.infoPanel += 1
    },
  }
}

// What the functions that run in the page find there.
type Fiber = {
  type: unknown
  flags: number
  memoizedProps: { className?: string } | null
  alternate: Fiber | null
  child: Fiber | null
  sibling: Fiber | null
}
declare const window: {
  drawings: { page: number; infoPanel: number }
  brondal: { invoke(name: string, payload: unknown): Promise<unknown> }
  __REACT_DEVTOOLS_GLOBAL_HOOK__: {
    supportsFiber: boolean
    inject(): number
    onCommitFiberUnmount(): void
    onCommitFiberRoot(id: number, root: { current: Fiber }): void
  }
}
