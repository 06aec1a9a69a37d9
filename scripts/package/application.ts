import { cp, mkdir, symlink, writeFile } from 'node:fs/promises'
import { basename, dirname, join, relative } from 'node:path'
import { findLicenses } from '../licenses.ts'
import { findNeeded, natives } from './needed.ts'

const ROOT = join(import.meta.dirname, '../..')

/** Copies what an installed client consists of, apart from its program, into its resources folder. */
export async function copyApplication(resources: string): Promise<void> {
  const application = join(resources, 'app')
  const needed = findNeeded(['apps/desktop', ...natives()])
  // No package of its own: the application as a whole is the package that runs.
  const sources = ['apps/desktop/src', 'apps/web-ui/dist', 'github/changelog', 'natives']

  await mkdir(join(application, 'node_modules/@brondal'), { recursive: true })
  await Promise.all([
    copy('resources', resources),
    writeFile(join(resources, 'licenses.txt'), licensesInWords()),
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

function licensesInWords(): string {
  const licenses = findLicenses()
  const missing = licenses.filter(({ text }) => !text).map(({ name }) => name)
  if (missing.length > 0)
    throw new Error(`No license was found of ${missing.join(', ')}. Delete node_modules, and try again.`)
  return licenses
    .map(
      ({ name, version, license, text }) => `${name} ${version} ${license}\n${'='.repeat(80)}\n\n${text}\n`,
    )
    .join('\n\n')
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
