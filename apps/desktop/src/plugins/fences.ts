import { join } from 'node:path'
import { readJsonFile } from '../settings/json-store.ts'
import { saveJson } from '../settings/save-json.ts'

/** The plugins that people have let out of their fence. It stands where none of them can write. */
export function openFences(folder: string) {
  const path = join(folder, 'without-fence.json')
  const file = readJsonFile(path)
  const ids = new Set<unknown>(file.ok && Array.isArray(file.data) ? file.data : [])

  return {
    isOpen: (id: string) => ids.has(id),
    async open(id: string): Promise<void> {
      ids.add(id)
      await saveJson(path, [...ids])
    },
    async close(id: string): Promise<void> {
      if (ids.delete(id)) await saveJson(path, [...ids])
    },
  }
}
