import type { IncomingMessage, ServerResponse } from 'node:http'
import { START_PATH } from '../addresses.ts'
import { leadOn, startPage } from '../start-page.ts'
import type { WantedPlace } from '../window-place.ts'
import type { DevToolsSession } from './devtools.ts'

export type Arrival = {
  /** What opens and closes pages. */
  browser: DevToolsSession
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
    const { title, backgroundColor } = await start.look.promise
    response.write(await startPage(title, backgroundColor))
    // Chromium holds back what we tell a page that is about to leave: nobody could prepare it any more.
    await start.admission.promise
    response.end(leadOn(goesOn))
  } else if (hasSecret) response.writeHead(307, { location: await start.address.promise }).end()
  else response.writeHead(403).end()
}
