/*
 * Counts the channels and people that the server shows after a connect, and lets a caller wait
 * until the stream of people dries up. noteClientEnterRow moves the time that a running wait
 * reads, and the end of the connection resolves the wait instead of leaving it hanging.
 */
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseBigIntId } from '../../protocol/values.ts'
import { keptForConnection } from '../kept.ts'
import type { Session } from '../session.ts'

const QUIET_MS = 800
const LONGEST_SETTLE_MS = 8_000

/** What the server has shown since it let us in. */
export const arrivalOf = keptForConnection((_, signal) => {
  const arrival = { subscribedChannels: 0, enterViews: 0, lastEnterViewAt: 0, endSettling() {} }
  signal.addEventListener('abort', () => arrival.endSettling())
  return arrival
})

export function noteChannelSubscribed(session: Session, row: NotifyRow): void {
  if (parseBigIntId(row.cid) > 0n) arrivalOf(session).subscribedChannels += 1
}

export function noteClientEnterRow(session: Session): void {
  const arrival = arrivalOf(session)
  arrival.enterViews += 1
  arrival.lastEnterViewAt = performance.now()
}

/** Resolves once nobody has entered the view for a while. */
export function waitForEnterViewSettle(session: Session): Promise<void> {
  const arrival = arrivalOf(session)
  const startedAt = performance.now()
  const { promise, resolve } = Promise.withResolvers<void>()
  let timer: NodeJS.Timeout | undefined
  const check = () => {
    // Somebody entering at 1,000 ms moves the end to 1,800 ms. Steady arrivals cannot push it past
    // 8,000 ms after the start. The timer checks again because lastEnterViewAt may have grown
    // meanwhile.
    const until = Math.min(arrival.lastEnterViewAt + QUIET_MS, startedAt + LONGEST_SETTLE_MS)
    const restMs = until - performance.now()
    if (restMs <= 0) resolve()
    else timer = setTimeout(check, restMs)
  }
  arrival.endSettling = () => {
    clearTimeout(timer)
    resolve()
  }
  check()
  return promise
}
