import { lstatSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join, resolve, sep } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { isValidPluginId } from '@brondal/shared/plugins/plugin-id.ts'
import { type PluginManifest, PluginManifestSchema } from '@brondal/shared/plugins/records.ts'
import { findLinkOut } from '../files/links-out.ts'
import { saveWholeFile } from '../files/whole-file.ts'
import { Failure } from '../i18n/failure.ts'
import { jsonText } from '../settings/json-store.ts'

export type FoundPlugin = PluginManifest & { path: string }
/** With what people have allowed it, which counts more than what its manifest says by now. */
export type PluginRecord = FoundPlugin & { enabled: boolean; isUnfenced: boolean }

/** A plugin may write whatever it likes into its folder, and the program waits while it reads. */
const MOST_BYTES = 256 * 1024

/** All plugins in a folder of plugins, in the order of the file system. One that is broken hides no other. */
export function readPlugins(folder: string): FoundPlugin[] {
  const inside = readdirSync(folder, { withFileTypes: true })
  // What an install has set aside begins with a dot.
  const folders = inside.filter((entry) => entry.isDirectory() && !entry.name.startsWith('.'))
  return folders.flatMap(({ name }) => {
    const path = join(folder, name)
    try {
      return [{ ...readManifest(path), path }]
    } catch (error) {
      const isMissing = (error as NodeJS.ErrnoException).code === 'ENOENT'
      if (!isMissing) console.warn('[plugins] invalid manifest in', name, error)
      return []
    }
  })
}

export function readManifest(folder: string): PluginManifest {
  const data = readJson(join(folder, 'manifest.json'))
  assertPluginId(Object(data).id)
  const manifest = PluginManifestSchema.parse(data)
  const entry = resolve(folder, manifest.entry)
  if (!isWithin(folder, entry)) throw new Failure('plugins.entryOutside', { entry: manifest.entry })
  return manifest
}

/** Which field is wrong, its author reads in the log. */
export function readValidManifest(folder: string): PluginManifest {
  try {
    return readManifest(folder)
  } catch (error) {
    if (error instanceof Failure) throw error
    console.warn('[plugins] invalid manifest', error)
    throw new Failure('plugins.noManifest', {}, { cause: error })
  }
}

/** A plugin can write its own manifest, and give itself another id or more rights. */
export function refuseMoreThanAllowed({ path, id, permissions }: PluginRecord): void {
  const manifest = readValidManifest(path)
  if (manifest.id !== id || manifest.permissions.some((permission) => !permissions.includes(permission)))
    throw new Failure('plugins.manifestChanged')
}

export function assertPluginId(id: unknown): string {
  if (isValidPluginId(id)) return id
  // A manifest may have none.
  throw new Failure('plugins.invalidId', { id: JSON.stringify(id ?? '').slice(0, 100) })
}

/** Nothing else is started, written to or deleted. */
export function assertPluginFolder(pluginDir: string, path: string): string {
  const folder = resolve(path)
  if (dirname(folder) === resolve(pluginDir)) return folder
  throw new Error(`Plugin path outside plugin folder: ${folder}`)
}

/** As earlier versions noted it. */
export function wasEnabled(path: string): boolean {
  try {
    return Boolean(Object(readJson(join(path, 'state.json'))).enabled)
  } catch {
    return false
  }
}

/** Says that the plugin's scripts are modules, unless it says so itself. */
export async function ensurePluginPackageJson(path: string, id: string): Promise<void> {
  const file = join(path, 'package.json')
  try {
    if (Object(readJson(file)).type === 'module') return
  } catch {
    // It gets one.
  }
  const content = { name: `@brondal/plugin-${id}`, type: 'module', private: true }
  await saveWholeFile(file, (target) => pipeline([jsonText(content, true)], target))
}

/** Whoever opens a link opens what it leads to, whatever the fence says. */
export async function refuseLinksOut(folder: string): Promise<void> {
  const link = await findLinkOut(folder)
  if (link) throw new Failure('plugins.holdsLink', { link })
}

const isWithin = (folder: string, path: string) => path.startsWith(folder + sep)

function readJson(path: string): unknown {
  const stats = lstatSync(path)
  if (!stats.isFile() || stats.size > MOST_BYTES) throw new Error(`This is no small file: ${path}`)
  return JSON.parse(readFileSync(path, 'utf8'))
}
