import type { ServerResponse } from 'node:http'
import { SITE } from '../addresses.ts'
import type { DevToolsSession } from './devtools.ts'

export type Arrival = {
  session: DevToolsSession
  targetId: string
  /** The page is loading already. Any other stays still until it is told to go on. */
  isUnderWay: boolean
}

export type WindowStart = {
  /** Chromium has the window. */
  arrival: PromiseWithResolvers<Arrival>
  /** The page is prepared and may reach our addresses. */
  admission: PromiseWithResolvers<void>
  /** The application knows what the window shows first. */
  address: PromiseWithResolvers<string>
}

const starts = new Map<number, WindowStart>()

/**
 * Each window begins at an address that only names it. There the listener sends it on to what the application
 * wants it to show. So the first window opens with Chromium, before anybody knows that, and all windows are told
 * from each other however they were opened.
 */
export function startAddress(window: number): string {
  return `http://${SITE}/window/${window}`
}

export function windowOf(address: string): number | undefined {
  const [, number] = address.match(/\/window\/(\d+)$/) ?? []
  return number && address.startsWith(`http://${SITE}/`) ? Number(number) : undefined
}

export function windowStart(window: number): WindowStart {
  const start = starts.get(window) ?? {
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

/**
 * A window that is under way does not wait until it is prepared, so its address does. It has come without the secret
 * then, and is sent to the same address once more.
 */
export async function sendToFirstAddress(
  window: number,
  isOurs: boolean,
  response: ServerResponse,
): Promise<void> {
  const start = starts.get(window)
  if (!start) return void response.writeHead(404).end()
  await start.admission.promise
  const location = isOurs ? await start.address.promise : startAddress(window)
  response.writeHead(307, { location }).end()
}
