type KeysOfAny<Part> = Part extends unknown ? keyof Part : never

/** The keys that more than one of the parts brings. */
type ClaimedTwice<Parts> = {
  [Name in keyof Parts]: KeysOfAny<Parts[Name]> & KeysOfAny<Parts[Exclude<keyof Parts, Name>]>
}[keyof Parts]

/** One record with all that the parts hold. */
export type Combined<Parts> = (
  Parts[keyof Parts] extends infer Part
    ? Part extends unknown
      ? (part: Part) => void
      : never
    : never
) extends (all: infer All) => void
  ? All
  : never

/** Puts the parts of all subjects together. Where two of them claim the same key, this does not compile. */
export function combine<Parts extends Record<string, object>>(
  parts: [ClaimedTwice<Parts>] extends [never] ? Parts : { claimedTwice: ClaimedTwice<Parts> },
): Combined<Parts> {
  return Object.assign({}, ...Object.values(parts))
}
