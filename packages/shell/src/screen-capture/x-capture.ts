import { setTimeout as delay } from 'node:timers/promises'
import x11 from 'x11'
import { chromiumProcessId } from '../chromium/running.ts'
import type { XWindow } from '../system/x-server.ts'
import { type CoveredWindow, drawCurtain } from './curtain.ts'
import { MARK } from './mark.ts'
import { hideNotices } from './notices.ts'
import { openScreens } from './screens.ts'
import { openStandIn } from './stand-in.ts'
import { windowNames } from './window-names.ts'
import { openDesktop } from './x-desktop.ts'

/** Then something else is captured, and dropped: Chromium's chooser would stay open for ever. */
const CHOSEN_WITHIN_MS = 3000
/** A page that loads anew does not say that it has ended. */
const ENDED_WITHIN_MS = 10_000
/** The chooser fades away when all is done. */
const CHOOSER_CLOSES_WITHIN_MS = 400
const NOTICE_COMES_WITHIN_MS = 1000

export type XCapture = Awaited<ReturnType<typeof openCapture>>

/** Has Chromium capture what people have chosen, without a question. */
export async function openCapture() {
  const desktop = await openDesktop()
  const { client } = desktop
  const titles = windowNames(desktop)
  const [screens, oldTitle] = await Promise.all([openScreens(desktop, MARK), desktop.atomOf('WM_NAME')])
  /** What pages capture now, by Chromium's notices of it. */
  const captured = new Map<XWindow, string>()
  let chosen = ''
  let attempt = new AbortController()
  let hiding: Promise<() => void> | undefined

  client.on('event', (event) => {
    // Some programs call their window something else every second.
    const isRenamed = event.name === 'PropertyNotify' && event.atom === oldTitle
    if (isRenamed && !attempt.signal.aborted && event.wid === windowOf(chosen)) void titles.mark(event.wid)
  })

  return {
    /** The next capture shows this screen or window. Meanwhile, people see the page that asks for it as it is now. */
    async begin(sourceId: string, page: CoveredWindow): Promise<void> {
      attempt.abort()
      const thisAttempt = new AbortController()
      const { signal } = thisAttempt
      attempt = thisAttempt
      chosen = sourceId
      await hideNoticesOnce()
      const openCurtain = await drawCurtain(desktop, page)
      const window = windowOf(sourceId)
      if (window) client.ChangeWindowAttributes(window, { eventMask: x11.eventMask.PropertyChange })
      const isThere = await (window ? titles.mark(window) : screens.putFirst(sourceId))
      const showStandIn = await openStandIn(desktop, signal)
      const patience = setTimeout(showStandIn, isThere ? CHOSEN_WITHIN_MS : 0)
      const end = setTimeout(() => thisAttempt.abort(), ENDED_WITHIN_MS)
      signal.addEventListener('abort', async () => {
        clearTimeout(patience)
        clearTimeout(end)
        if (window) await titles.putBack([window])
        await delay(CHOOSER_CLOSES_WITHIN_MS)
        openCurtain()
        await delay(NOTICE_COMES_WITHIN_MS)
        if (attempt === thisAttempt) await putScreensBack()
      })
    },

    /** For where the system asks people what they want to show. */
    hideNotices: hideNoticesOnce,

    /** It has been captured, or could not be. */
    end: () => attempt.abort(),

    async giveNoticesBack(): Promise<void> {
      const giveBack = await hiding
      giveBack?.()
    },

    /** Of all that is not captured now, also what an earlier start has left in a crash. */
    async putNamesBack(): Promise<void> {
      await putScreensBack()
      await titles.putBack()
    },
  }

  function hideNoticesOnce(): Promise<() => void> {
    hiding ??= hideNotices(desktop, chromiumProcessId, {
      begun: (notice) => captured.set(notice, chosen),
      ended(notice) {
        captured.delete(notice)
        if (attempt.signal.aborted) void putScreensBack()
      },
    })
    return hiding
  }

  function putScreensBack(): Promise<void> {
    return screens.putBackExcept([...captured.values()])
  }
}

const windowOf = (sourceId: string): XWindow | undefined =>
  sourceId.startsWith('window:') ? Number(sourceId.split(':')[1]) : undefined
