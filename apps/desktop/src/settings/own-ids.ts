import { randomUUID } from 'node:crypto'

/**
 * Gives an id of its own to each entry of a file that lacks one. People edit and merge their files, and whoever deletes
 * one of two entries with the same id would lose both.
 */
export function withOwnIds<Entry extends { id: string }>(entries: Entry[]): Entry[] {
  const taken = new Set<string>()
  return entries.map((entry) => {
    const isOwn = typeof entry.id === 'string' && entry.id.trim() !== '' && !taken.has(entry.id)
    const id = isOwn ? entry.id : randomUUID()
    taken.add(id)
    return isOwn ? entry : { ...entry, id }
  })
}
