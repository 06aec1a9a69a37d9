import { spawnSync } from 'node:child_process'
import { existsSync, mkdirSync, readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { lockFile } from '@brondal/shell/system/single-instance.ts'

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
  if (!isStale()) return
  // Two people may start their first client of a checkout at the same moment.
  const release = waitForOtherBuilds()
  if (isStale()) {
    console.log('Building the pages …')
    const vite = join(root, 'node_modules/vite/bin/vite.js')
    const { status } = spawnSync(process.execPath, [vite, 'build', pages, '--logLevel', 'warn'], {
      stdio: 'inherit',
    })
    if (status !== 0) process.exit(1)
  }
  release()
}
/** Vitest calls this before all tests. On its own, it may be the first to need the pages. */
export default function buildFirstPages(): void {
  if (!existsSync(built)) buildPagesIfStale()
}

const isStale = () =>
  !existsSync(built) || newest(sources.map((path) => join(root, path))) > statSync(built).mtimeMs

function waitForOtherBuilds(): () => void {
  const folder = join(root, 'node_modules/.cache')
  mkdirSync(folder, { recursive: true })
  for (;;) {
    const release = lockFile(join(folder, 'pages.lock'))
    if (release) return release
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 300)
  }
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
