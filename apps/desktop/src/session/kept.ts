import { keptBeside } from '../application/kept.ts'
import type { Session } from './session.ts'

/**
 * What is kept of one connection. The next one begins anew: `signal` then ends the timers and listeners that `begin` has
 * started.
 */
export const keptForConnection = <Kept, Needs extends Session = Session>(
  begin: (session: Needs, signal: AbortSignal) => Kept,
) =>
  keptBeside(
    (session: Needs) => begin(session, session.model.connection.signal),
    ({ model }) => model.connection.signal,
  )

/** What a subject keeps by client id. Servers give the id of whoever leaves to the next one: the entry goes first. */
export function keptForClients<Kept>(): (session: Session) => Map<number, Kept> {
  return keptForConnection(({ model }) => {
    const entries = new Map<number, Kept>()
    model.keptByClient.add(entries)
    return entries
  })
}

/** What belongs to a tab. It goes with the tab, whatever becomes of its connections. */
export const keptForTab = <Kept, Needs extends Session = Session>(begin: (session: Needs) => Kept) =>
  keptBeside(begin, ({ model }) => model)
