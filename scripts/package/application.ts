import { existsSync, readdirSync, readFileSync, realpathSync } from 'node:fs'
import { cp, mkdir, symlink, writeFile } from 'node:fs/promises'
import { basename, dirname, join, relative } from 'node:path'

const ROOT = join(import.meta.dirname, '../..')
/** The sound of Windows and macOS. */
const OF_OTHER_SYSTEMS = process.platform === 'linux' ? ['decibri'] : []

/** Copies what an installed client consists of, apart from its program, into its resources folder. */
export async function copyApplication(resources: string): Promise<void> {
  const application = join(resources, 'app')
  const natives = readdirSync(join(ROOT, 'natives')).map((name) => join('natives', name))
  const needed = [...findNeeded(['apps/desktop', ...natives].map((folder) => join(ROOT, folder)))]
  // No package of its own: the application as a whole is the package that runs.
  const sources = ['apps/desktop/src', 'apps/web-ui/dist', 'github/changelog', 'natives']

  await mkdir(join(application, 'node_modules/@brondal'), { recursive: true })
  await Promise.all([
    copy('resources', resources),
    ...[...sources, ...needed].map((path) => copy(path, join(application, path))),
    // Node.js runs no TypeScript that lies below `node_modules`, but follows links out of it.
    ...needed
      .filter((path) => dirname(path) === 'packages')
      .map((path) =>
        symlink(join('../..', path), join(application, 'node_modules/@brondal', basename(path)), 'dir'),
      ),
    writeFile(
      join(application, 'package.json'),
      JSON.stringify({ name: 'brondal', type: 'module', main: 'apps/desktop/src/main.ts' }),
    ),
  ])
}

const copy = (path: string, to: string) =>
  cp(join(ROOT, path), to, { recursive: true, filter: (file) => isShipped(relative(join(ROOT, path), file)) })

function isShipped(path: string): boolean {
  const [folder, name] = [basename(dirname(path)), basename(path)]
  // Binaries for every system there is.
  if (folder === 'prebuilds') return name.startsWith(`${process.platform}-${process.arch}`)
  return !/^(node_modules|tests?|testing|bench|examples)$|(^|\.)(test|testing)\.tsx?$|\.(map|d\.[cm]?ts)$/.test(
    name,
  )
}

/** The packages that these need, ours and those of others, relative to the checkout. */
function findNeeded(folders: string[], found = new Set<string>()): Set<string> {
  for (const folder of folders) {
    const manifest = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'))
    for (const name of Object.keys({ ...manifest.dependencies, ...manifest.optionalDependencies })) {
      if (OF_OTHER_SYSTEMS.includes(name)) continue
      const place = findPackage(name, folder)
      if (!place && manifest.optionalDependencies?.[name]) continue
      if (!place) throw new Error(`${name} is not installed, but ${folder} needs it.`)
      // Ours are linked from where they lie.
      const path = relative(ROOT, realpathSync(place))
      if (found.has(path)) continue
      found.add(path)
      findNeeded([place], found)
    }
  }
  return found
}

/** npm puts a package beside whoever needs it, or further up. */
function findPackage(name: string, folder: string): string | undefined {
  const place = join(folder, 'node_modules', name)
  if (existsSync(place)) return place
  return folder === ROOT ? undefined : findPackage(name, dirname(folder))
}
