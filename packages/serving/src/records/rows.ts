import { listen, record } from './record.ts'
import { fromText, toText } from './text.ts'

/** A row of the database. Without a text, it goes. */
export type Row = { number: number; part: string; text: string | null }
export type Parts = Record<string, unknown>
type PartRows = { read(rows: Row[]): unknown; changes(now: unknown): Iterable<Row> }

/** The rows of all that the server remembers. `empty` has each part as it is while nothing is in it. */
export function createRows(saved: Row[], empty: Parts) {
  let last = saved.at(-1)?.number ?? 0
  const nextNumber = () => (last += 1)
  const parts = new Map(
    Object.entries(empty).map(([name, part]) => {
      if (part instanceof Map) return [name, rowsOfMap(name, nextNumber)]
      return [name, Array.isArray(part) ? rowsOfList(name, nextNumber) : wholeRow(name, nextNumber)]
    }),
  )
  const kept: Parts = {}
  for (const [name, rows] of Map.groupBy(saved, ({ part }) => part)) {
    const part = parts.get(name)
    if (part) kept[name] = part.read(rows)
  }
  return {
    kept,
    /** Those that are other ones than at the last look. */
    *changes(now: Parts): Iterable<Row> {
      for (const [name, part] of parts) yield* part.changes(now[name])
    },
  }
}

/** For what is as small as the settings of the server. */
function wholeRow(part: string, nextNumber: () => number): PartRows {
  let known: Row | undefined
  return {
    read([row]) {
      known = row
      return fromText(row!.text!)
    },
    *changes(now) {
      const text = toText(now)
      if (text === known?.text) return
      known = { number: known?.number ?? nextNumber(), part, text }
      yield known
    },
  }
}

/** There may be thousands of entries, so they say themselves which have changed. */
function rowsOfMap(part: string, nextNumber: () => number): PartRows {
  const numbers = new Map<unknown, number>()
  const changed = new Set<unknown>()
  let map: Map<unknown, unknown> | undefined

  function follow(now: Map<unknown, unknown>): void {
    map = now
    listen(now, (key) => changed.add(key))
    for (const key of now.keys()) followEntry(key)
  }
  const followEntry = (key: unknown) => listen(map!.get(key), () => changed.add(key))

  return {
    read(rows) {
      const entries = rows.map(({ number, text }) => {
        const [key, value] = fromText(text!) as [unknown, object]
        numbers.set(key, number)
        return [key, record(value)] as const
      })
      follow(new Map(entries))
      return map
    },

    *changes(now) {
      if (now !== map) {
        follow(now as Map<unknown, unknown>)
        for (const key of [...numbers.keys(), ...map!.keys()]) changed.add(key)
      }
      for (const key of changed) {
        const isThere = map!.has(key)
        const text = isThere ? toText([key, map!.get(key)]) : null
        const number = numbers.get(key) ?? nextNumber()
        if (isThere) followEntry(key)
        if (isThere) numbers.set(key, number)
        else numbers.delete(key)
        changed.delete(key)
        yield { number, part, text }
      }
    },
  }
}

/** Whoever changes a list makes a new one, mostly of the same entries. Some have an id. */
function rowsOfList(part: string, nextNumber: () => number): PartRows {
  const known = new Map<unknown, { number: number; entry: unknown }>()
  const keyOf = (entry: unknown) => (entry as { id?: number }).id ?? entry
  let list: unknown

  return {
    read(rows) {
      const entries = rows.map(({ number, text }) => {
        const entry = fromText(text!)
        known.set(keyOf(entry), { number, entry })
        return entry
      })
      listen(entries, () => {})
      list = entries
      return entries
    },

    *changes(now) {
      if (now === list) return
      listen(now, () => {})
      const there = new Map((now as unknown[]).map((entry) => [keyOf(entry), entry]))
      for (const [key, { number }] of known) {
        if (there.has(key)) continue
        known.delete(key)
        yield { number, part, text: null }
      }
      for (const [key, entry] of there) {
        const before = known.get(key)
        if (before?.entry === entry) continue
        const text = toText(entry)
        const number = before?.number ?? nextNumber()
        known.set(key, { number, entry })
        yield { number, part, text }
      }
      list = now
    },
  }
}
