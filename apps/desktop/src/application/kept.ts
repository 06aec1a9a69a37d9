import type { Application } from './application.ts'

/**
 * What a subject keeps for the whole program. It begins when somebody first asks for it, and `signal` ends the timers
 * and listeners that `begin` has started. What is kept of a server stands in `session/kept.ts`.
 */
export function keptForApplication<Kept, Needs extends Application = Application>(
  begin: (application: Needs, signal: AbortSignal) => Kept,
): (application: Needs) => Kept {
  const all = new WeakMap<Application, { kept: Kept }>()
  return (application) => {
    const known = all.get(application) ?? { kept: begin(application, application.ending) }
    all.set(application, known)
    return known.kept
  }
}
