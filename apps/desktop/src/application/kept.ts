import type { Application } from './application.ts'

/**
 * What one subject alone keeps beside a record, such as a timer, or what it has told of. It begins when somebody first
 * asks for it, and goes with the record, or with the part of it that `lifeOf` names.
 */
export function keptBeside<Owner extends object, Kept>(
  begin: (owner: Owner) => Kept,
  lifeOf: (owner: Owner) => object = (owner) => owner,
): (owner: Owner) => Kept {
  const all = new WeakMap<object, { kept: Kept }>()
  return (owner) => {
    const life = lifeOf(owner)
    const known = all.get(life) ?? { kept: begin(owner) }
    all.set(life, known)
    return known.kept
  }
}

/**
 * What a subject keeps for the whole program. `signal` ends the timers and listeners that `begin` has started. What is
 * kept of a server stands in `session/kept.ts`.
 */
export const keptForApplication = <Kept, Needs extends Application = Application>(
  begin: (application: Needs, signal: AbortSignal) => Kept,
) => keptBeside((application: Needs) => begin(application, application.ending))
