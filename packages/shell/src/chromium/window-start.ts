import type { IncomingMessage, ServerResponse } from 'node:http'
import { SITE, toStandIn } from '../addresses.ts'
import { leadOn, startPage } from '../start-page.ts'
import type { DevToolsSession } from './devtools.ts'
import type { WantedPlace } from './window-frame.ts'

export type Arrival = {
  session: DevToolsSession
  targetId: string
  /** The start page is loading already. Any other window stays still until it is told to go on. */
  isUnderWay: boolean
  /** A page has opened it to draw in it, and nothing will load there. */
  staysBlank: boolean
}

/** What is seen of a window before its first page. */
export type Look = { title: string; backgroundColor: string; place: WantedPlace }

export type WindowStart = {
  /** The application has made the window. */
  look: PromiseWithResolvers<Look>
  /** Chromium has the window. */
  arrival: PromiseWithResolvers<Arrival>
  /** The page is prepared and may reach our addresses. */
  admission: PromiseWithResolvers<void>
  /** The application knows what the window shows first. */
  address: PromiseWithResolvers<string>
}

const starts = new Map<number, WindowStart>()

/**
 * Each window begins at an address that only names it, with a start page. That leads on to what the application wants
 * the window to show. So the first window opens with Chromium, before anybody knows that, and all windows are told
 * from each other however they were opened.
 */
export function startAddress(window: number, firstPage: string): string {
  // Chromium shows the start page until the first one is drawn, but only if both have the same origin.
  const { host } = new URL(toStandIn(firstPage) || `http://${SITE}`)
  return `http://${isOurs(host) ? host : SITE}${START_PATH}${window}`
}

/** No page of the application is there. */
export const START_PATH = '/.window/'

export function windowOf(address: string): number | undefined {
  const { host, pathname } = URL.parse(address) ?? {}
  return isOurs(host) && pathname?.startsWith(START_PATH)
    ? Number.parseInt(pathname.slice(START_PATH.length), 10)
    : undefined
}

const isOurs = (host = '') => `.${host}`.endsWith(`.${SITE}`)

export function windowStart(window: number): WindowStart {
  const start = starts.get(window) ?? {
    look: Promise.withResolvers(),
    arrival: Promise.withResolvers(),
    admission: Promise.withResolvers(),
    address: Promise.withResolvers(),
  }
  starts.set(window, start)
  return start
}

export function forgetWindowStart(window: number): void {
  starts.delete(window)
}

export async function beginWindow(
  window: number,
  hasSecret: boolean,
  { url }: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const start = starts.get(window)
  const goesOn = `${START_PATH}${window}/go-on`
  if (!start) response.writeHead(404).end()
  else if (url !== goesOn) {
    response.writeHead(200, { 'content-type': 'text/html' })
    response.write(await startPage(await start.look.promise))
    // Chromium holds back what we tell a page that is about to leave: nobody could prepare it any more.
    await start.admission.promise
    response.end(leadOn(goesOn))
  } else if (hasSecret) response.writeHead(307, { location: await start.address.promise }).end()
  else response.writeHead(403).end()
}
