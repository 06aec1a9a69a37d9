import type { Session } from './session.ts'

/**
 * What is kept of one connection. The next one begins anew: `signal` then ends the timers and listeners that `begin` has
 * started.
 */
export function keptForConnection<Kept, Needs extends Session = Session>(
  begin: (session: Needs, signal: AbortSignal) => Kept,
): (session: Needs) => Kept {
  const keptUntil = new WeakMap<AbortSignal, { kept: Kept }>()
  return (session) => {
    const { signal } = session.model.connection
    const known = keptUntil.get(signal) ?? { kept: begin(session, signal) }
    keptUntil.set(signal, known)
    return known.kept
  }
}

/** What a subject keeps by client id. Servers give the id of whoever leaves to the next one: the entry goes first. */
export function keptForClients<Kept>(): (session: Session) => Map<number, Kept> {
  return keptForConnection(({ model }) => {
    const entries = new Map<number, Kept>()
    model.keptByClient.add(entries)
    return entries
  })
}

/** What belongs to a tab. It goes with the tab, whatever becomes of its connections. */
export function keptForTab<Kept, Needs extends Session = Session>(
  begin: (session: Needs) => Kept,
): (session: Needs) => Kept {
  const all = new WeakMap<Session['model'], { kept: Kept }>()
  return (session) => {
    const known = all.get(session.model) ?? { kept: begin(session) }
    all.set(session.model, known)
    return known.kept
  }
}
