import { spawnSync } from 'node:child_process'
import { existsSync, readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'

const root = join(import.meta.dirname, '..')
const pages = join(root, 'apps/web-ui')
const built = join(pages, 'dist/index.html')
/** What ends up in the pages: their own files, and what they share with the main process. */
const sources = [
  'apps/web-ui',
  'packages/shared',
  'packages/forum-trust/src',
  'packages/shell/src/page',
  'packages/opus',
  'resources/soundpacks',
  'package-lock.json',
]

export function buildPagesIfStale(): void {
  if (existsSync(built) && newest(sources.map((path) => join(root, path))) <= statSync(built).mtimeMs) return
  console.log('Building the pages …')
  const vite = join(root, 'node_modules/vite/bin/vite.js')
  const { status } = spawnSync(process.execPath, [vite, 'build', pages, '--logLevel', 'warn'], {
    stdio: 'inherit',
  })
  if (status !== 0) process.exit(1)
}

function newest(paths: string[]): number {
  const times = paths.map((path) => {
    const stat = statSync(path)
    if (!stat.isDirectory()) return stat.mtimeMs
    const inside = readdirSync(path).filter((name) => name !== 'node_modules' && name !== 'dist')
    return newest(inside.map((name) => join(path, name)))
  })
  return Math.max(0, ...times)
}
