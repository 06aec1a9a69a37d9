import { basename, join } from 'node:path'
import { z } from 'zod'
import { readJsonFile } from '../settings/json-store.ts'
import { saveJson } from '../settings/save-json.ts'
import { readPlugins, wasEnabled } from './plugin-folder.ts'

const AllowedSchema = z.object({
  id: z.string(),
  /** What its manifest named when people installed it, or first switched it on. */
  permissions: z.array(z.string()),
  enabled: z.boolean(),
  isUnfenced: z.boolean(),
})
type Allowed = z.infer<typeof AllowedSchema>

/**
 * What people have allowed each plugin, by the name of its folder. Into that folder a plugin may write anything, its own
 * manifest included, so this stands where none of them can write.
 */
export function openAllowed(folder: string) {
  const path = join(folder, 'allowed.json')
  const places = new Map<string, Allowed>()
  const save = () => saveJson(path, Object.fromEntries(places), { pretty: true })

  const file = readJsonFile(path)
  for (const [place, entry] of Object.entries(Object(file.ok && file.data))) {
    const { data } = AllowedSchema.safeParse(entry)
    if (data) places.set(place, data)
  }
  if (!file.ok && file.missing) {
    for (const [place, allowed] of readEarlier(folder)) places.set(place, allowed)
    // From now on, this alone counts.
    if (places.size > 0) void save()
  }

  return {
    of: (path: string): Allowed | undefined => places.get(basename(path)),
    async put({ path, id, permissions, enabled, isUnfenced }: Allowed & { path: string }): Promise<void> {
      places.set(basename(path), { id, permissions, enabled, isUnfenced })
      await save()
    },
    async forget(path: string): Promise<void> {
      if (places.delete(basename(path))) await save()
    },
  }
}

/** Earlier versions kept it in the folders of the plugins, and by their ids who has no fence. */
function readEarlier(folder: string): [place: string, Allowed][] {
  const file = readJsonFile(join(folder, 'without-fence.json'))
  const unfenced: unknown[] = file.ok && Array.isArray(file.data) ? file.data : []
  return readPlugins(folder).map(({ path, id, permissions }) => [
    basename(path),
    { id, permissions, enabled: wasEnabled(path), isUnfenced: unfenced.includes(id) },
  ])
}
