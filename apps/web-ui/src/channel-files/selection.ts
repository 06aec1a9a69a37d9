import type { Modifiers } from '../table/Table.tsx'

/** By the names of the entries. A range begins at the anchor. */
export type Selection = { names: readonly string[]; anchor: string | null }

export const NOTHING: Selection = { names: [], anchor: null }
export const only = (name: string): Selection => ({ names: [name], anchor: name })

/** What of it is still there. */
export function remaining(selection: Selection, entries: readonly { name: string }[]): Selection {
  const there = new Set(entries.map(({ name }) => name))
  const names = selection.names.filter((name) => there.has(name))
  return names.length === selection.names.length ? selection : { names, anchor: names[0] ?? null }
}

/** What is selected after a click on an entry. `visible` are all names that people see, in their order. */
export function selectEntry(
  { names, anchor }: Selection,
  name: string,
  { shiftKey, ctrlKey, metaKey }: Modifiers,
  visible: readonly string[],
): Selection {
  if (shiftKey && anchor !== null) {
    const ends = [visible.indexOf(anchor), visible.indexOf(name)].sort((a, b) => a - b)
    const [first = -1, last = -1] = ends
    if (first >= 0) return { names: visible.slice(first, last + 1), anchor }
  }
  if (!ctrlKey && !metaKey) return only(name)
  const others = names.filter((other) => other !== name)
  return { names: others.length < names.length ? others : [...names, name], anchor: name }
}
