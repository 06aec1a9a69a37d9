import { randomUUID } from 'node:crypto'
import { existsSync } from 'node:fs'
import { cp, lstat, mkdir, readdir, rename, rm, stat } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { copyFolder, replaceFolder, unpackArchive } from '../catalogue/contract.ts'
import { Failure } from '../i18n/failure.ts'
import { reasonOf } from '../i18n/system-failure.ts'
import {
  ensurePluginPackageJson,
  type FoundPlugin,
  type PluginRecord,
  readValidManifest,
} from './plugin-folder.ts'

const STAGING = '.install-'
/** As much as an archive may hold. */
const LIMITS = { mostBytes: 1024 ** 3, mostFiles: 20_000 }
/** What a plugin writes itself. */
const KEPT = ['storage.json', 'sounds']

type Installed = {
  plugins(): readonly PluginRecord[]
  /** Answers what starts it again, if it ran. */
  stop(plugin: PluginRecord): Promise<() => void>
}

/**
 * Puts a folder or a zip archive among the plugins. The older version runs until the new one is complete beside it, and
 * goes on when anything fails.
 */
export async function installPlugin(
  source: string,
  folder: string,
  { plugins, stop }: Installed,
): Promise<{ plugin: FoundPlugin; old?: PluginRecord }> {
  const isArchive = await isZip(source)
  const staging = join(folder, STAGING + randomUUID())
  const [unpacked, fresh] = [join(staging, 'source'), join(staging, 'plugin')]
  try {
    await mkdir(staging)
    if (isArchive) await unpackArchive(source, unpacked)
    // Whoever has chosen the wrong folder does not wait until it is copied.
    const root = await findManifestRoot(isArchive ? unpacked : source)
    const manifest = readValidManifest(root)
    const { id } = manifest
    if (isArchive) await rename(root, fresh)
    else await copyFolder(root, fresh, LIMITS)

    const old = findOlder(plugins(), id)
    const path = placeOf(folder, id, plugins(), old)
    const startAgain = old && (await stop(old))
    try {
      if (old) await keepOwnFiles(old.path, fresh)
      await ensurePluginPackageJson(fresh, id)
      await takePlace(fresh, path, old)
    } catch (error) {
      startAgain?.()
      throw error
    }
    return { plugin: { ...manifest, path }, old }
  } catch (error) {
    if (!(error as NodeJS.ErrnoException).syscall) throw error
    throw new Failure('plugins.notSaved', { reason: reasonOf(error) }, { cause: error })
  } finally {
    await rm(staging, { recursive: true, force: true }).catch(console.warn)
  }
}

/** The program may have ended in the middle of an install. An older version that was set aside comes back. */
export async function endCutOffInstalls(folder: string): Promise<void> {
  for (const name of await readdir(folder)) {
    const [, place] = /^\.(.+)\.\d+\.old$/.exec(name) ?? []
    if (place && !existsSync(join(folder, place))) await rename(join(folder, name), join(folder, place))
    else if (place || name.startsWith(STAGING)) await rm(join(folder, name), { recursive: true, force: true })
  }
}

async function isZip(source: string): Promise<boolean> {
  const found = source ? await stat(source).catch(() => undefined) : undefined
  if (!found) throw new Failure('plugins.pathMissing')
  if (!found.isDirectory() && extname(source).toLowerCase() !== '.zip')
    throw new Failure('plugins.unsupported')
  return !found.isDirectory()
}

/** Archives often hold a folder that holds the plugin. */
async function findManifestRoot(folder: string): Promise<string> {
  const inside = await readdir(folder, { withFileTypes: true })
  const folders = inside.filter((entry) => entry.isDirectory()).map(({ name }) => join(folder, name))
  const root = [folder, ...folders].find((path) => existsSync(join(path, 'manifest.json')))
  if (!root) throw new Failure('plugins.noManifest')
  return root
}

/** On some systems, "MyPlugin" is the folder of "myplugin". */
const asFolder = (name: string) =>
  ['win32', 'darwin'].includes(process.platform) ? name.toLowerCase() : name

function findOlder(plugins: readonly PluginRecord[], id: string): PluginRecord | undefined {
  const twin = plugins.find((plugin) => asFolder(plugin.id) === asFolder(id))
  return plugins.find((plugin) => plugin.id === id) ?? twin
}

/**
 * People put plugins into folders of any name: one of them may have taken this one's. And what people have allowed stands
 * in a file there.
 */
function placeOf(folder: string, id: string, plugins: readonly PluginRecord[], old?: PluginRecord): string {
  const place = join(folder, id)
  const isOfAnother = plugins.some((plugin) => plugin !== old && asFolder(plugin.path) === asFolder(place))
  const isTaken = isOfAnother || /\.json/i.test(id)
  return isTaken ? (old?.path ?? `${place}-${randomUUID().slice(0, 8)}`) : place
}

async function keepOwnFiles(from: string, to: string): Promise<void> {
  for (const name of KEPT) {
    const isNoLink = async (path: string) => !(await lstat(path)).isSymbolicLink()
    if (existsSync(join(from, name)))
      await cp(join(from, name), join(to, name), { recursive: true, filter: isNoLink })
  }
}

async function takePlace(fresh: string, place: string, old?: PluginRecord): Promise<void> {
  const inodeOf = async (path: string) => (await stat(path, { bigint: true }).catch(() => undefined))?.ino
  // Another name may be the same folder, where case doesn't count.
  const liesElsewhere = old && (await inodeOf(old.path)) !== (await inodeOf(place))
  await replaceFolder(fresh, place)
  if (liesElsewhere) await rm(old.path, { recursive: true, force: true })
}
