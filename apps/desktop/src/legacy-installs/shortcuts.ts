import { existsSync } from 'node:fs'
import { readdir, readFile, writeFile } from 'node:fs/promises'
import { join, win32 } from 'node:path'
import { rebrandText } from './former-brand.ts'
import { type ShortcutFiles, shortcutFiles } from './shortcut-files.ts'

const LEGACY_WINDOWS_EXE_NAME = 'Quorvelle 2.exe'
const LEGACY_SHORTCUTS_MAX_ATTEMPTS = 3

type Root = { folder: string; depth: number }
type ShortcutFix = {
  execPath: string
  roots: Root[]
  /** Once it is there, nothing is left to be done. */
  markerFile: string
}

export const legacyShortcutRoots = (desktop: string, appData: string): Root[] => [
  { folder: desktop, depth: 2 },
  { folder: join(appData, 'Microsoft/Windows/Start Menu/Programs'), depth: 3 },
  { folder: join(appData, 'Microsoft/Internet Explorer/Quick Launch'), depth: 3 },
]

/** Shortcuts that start the program by its former name start it by today's. */
export async function fixLegacyWindowsShortcuts(
  { execPath, roots, markerFile }: ShortcutFix,
  system: ShortcutFiles = shortcutFiles,
): Promise<void> {
  if (existsSync(markerFile)) return
  const isDone = await retargetAll(execPath, roots, system).catch((error) => {
    console.warn('[shortcuts] legacy shortcut fix-up failed:', error)
    return false
  })
  if (!isDone && (await recordShortcutAttempt(markerFile)) < LEGACY_SHORTCUTS_MAX_ATTEMPTS) return
  await writeFile(markerFile, `${new Date().toISOString()}\n`).catch(() => {})
}

async function retargetAll(execPath: string, roots: Root[], system: ShortcutFiles): Promise<boolean> {
  const files = (await Promise.all(roots.map(findShortcutFiles))).flat()
  if (files.length === 0) return true
  const formerTarget = normalizeWindowsPath(win32.join(win32.dirname(execPath), LEGACY_WINDOWS_EXE_NAME))
  const former = (await system.read(files)).filter(
    ({ target }) => normalizeWindowsPath(target) === formerTarget,
  )
  if (former.length === 0) return true
  const failed = await system.retarget(
    former.map(({ file, description }) => ({
      file,
      target: execPath,
      description: rebrandText(description),
    })),
  )
  for (const { file } of former) {
    if (failed.includes(file)) console.warn(`[shortcuts] could not retarget ${file}`)
    else console.info(`[shortcuts] retargeted ${file} → ${execPath}`)
  }
  return failed.length === 0
}

async function findShortcutFiles({ folder, depth }: Root): Promise<string[]> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
  const files = entries.filter((entry) => entry.isFile() && /\.lnk$/i.test(entry.name))
  const folders = depth > 0 ? entries.filter((entry) => entry.isDirectory()) : []
  const below = folders.map(({ name }) => findShortcutFiles({ folder: join(folder, name), depth: depth - 1 }))
  return [...files.map(({ name }) => join(folder, name)), ...(await Promise.all(below)).flat()]
}

/** Answers which one it was. Where that cannot be kept, it is the last. */
async function recordShortcutAttempt(markerFile: string): Promise<number> {
  const file = `${markerFile}.attempts`
  const attempt = (Number.parseInt(await readFile(file, 'utf8').catch(() => '0'), 10) || 0) + 1
  return writeFile(file, `${attempt}\n`).then(
    () => attempt,
    () => LEGACY_SHORTCUTS_MAX_ATTEMPTS,
  )
}

const normalizeWindowsPath = (path: string): string =>
  win32
    .normalize(path.trim().replace(/^"+|"+$/g, ''))
    .replace(/[\\/]+$/, '')
    .toLowerCase()
