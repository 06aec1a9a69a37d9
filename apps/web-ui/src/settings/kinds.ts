/** How a setting is kept as text. */
export type Kind<Value> = {
  /** What holds until people choose. */
  byDefault: Value
  /** undefined for a text that makes no sense: it counts as not stored. */
  read(stored: string): Value | undefined
  write(value: Value): string
  /** Tells the window that made a change of it. Otherwise that is the key. */
  changeEvent?: string
}

/** What is remembered, by its key in local storage. In the place of a "*" stands a name, such as a server's id. */
// biome-ignore lint/suspicious/noExplicitAny: each has a type of its own.
export type SettingsTable = Record<string, Kind<any>>

export const flag = (byDefault: boolean): Kind<boolean> => ({
  byDefault,
  read: (stored) => stored === 'true' || stored === '1',
  write: String,
})

/** A blank text counts as none. */
export const text = (byDefault = ''): Kind<string> => ({
  byDefault,
  read: (stored) => (stored.trim() ? stored : undefined),
  write: String,
})

export const oneOf = <Word extends string>(words: readonly Word[], byDefault: NoInfer<Word>): Kind<Word> => ({
  byDefault,
  read: (stored) => words.find((word) => word === stored),
  write: String,
})

/** As colour fields write it: "#" and six digits. */
export const color = (byDefault: string): Kind<string> => ({
  byDefault,
  read: (stored) => (/^#[\da-f]{6}$/i.test(stored) ? stored : undefined),
  write: String,
})

/** NaN for whatever else begins like a number: "0x10" is no 0. */
export const readDecimal = (stored: string): number =>
  /^\s*-?\d+(?:\.\d+)?(?:e[+-]?\d+)?\s*$/.test(stored) ? Number(stored) : Number.NaN

const rounded =
  (round: (value: number) => number) =>
  (byDefault: number, { min, max }: { min: number; max: number }): Kind<number> => {
    const bounded = (value: number) => Math.min(max, Math.max(min, round(value)))
    return {
      byDefault,
      read(stored) {
        const value = readDecimal(stored)
        return Number.isNaN(value) ? undefined : bounded(value)
      },
      write: (value) => String(bounded(value)),
    }
  }

export const number = rounded((value) => value)
export const wholeNumber = rounded(Math.round)

/** Anything that JSON can hold. What the check makes of it is read, and stored. */
export const json = <Value>(
  byDefault: Value,
  check: (stored: unknown) => Value | undefined,
): Kind<Value> => ({
  byDefault,
  read(stored) {
    try {
      return check(JSON.parse(stored))
    } catch {
      return undefined
    }
  },
  write: (value) => JSON.stringify(check(value) ?? value),
})

/** A list without the entries that the check gives nothing for. */
export const list = <Entry>(check: (entry: unknown) => Entry | undefined): Kind<readonly Entry[]> =>
  json<readonly Entry[]>([], (stored) =>
    Array.isArray(stored) ? stored.map(check).filter((entry) => entry !== undefined) : undefined,
  )

/** A record. The check puts defaults in the place of what is missing. */
export const record = <Value extends object>(check: (stored: Stored) => Value): Kind<Readonly<Value>> =>
  json<Readonly<Value>>(check({}), (stored) => (isRecord(stored) ? check(stored) : undefined))

/** A record of flags, texts and numbers. */
export const fields = <Value extends object>(byDefault: Value): Kind<Readonly<Value>> =>
  record((stored) => withDefaults(stored, byDefault))

export type Stored = Readonly<Record<string, unknown>>

export const isRecord = (stored: unknown): stored is Stored =>
  typeof stored === 'object' && stored !== null && !Array.isArray(stored)

/** A field of another type than its default counts as missing. Fields that only other versions know are kept. */
export function withDefaults<Value extends object>(stored: Stored, byDefault: Value): Value {
  const known = new Map(Object.entries(byDefault))
  const fitting = Object.entries(stored).filter(
    ([name, value]) => !known.has(name) || typeof value === typeof known.get(name),
  )
  return { ...byDefault, ...Object.fromEntries(fitting) }
}
