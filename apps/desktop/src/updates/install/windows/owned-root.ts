import { existsSync } from 'node:fs'
import { homedir } from 'node:os'
import { win32 } from 'node:path'
import { WINDOWS_CLIENT_EXE_NAMES } from '../client-files.ts'

const OWNED_INSTALL_DIR_NAME = 'Brondal 2'
const LEGACY_INSTALL_DIR_NAME = 'Quorvelle 2'
const APPLICATION = 'resources\\app\\package.json'

type Exists = (path: string) => boolean
type WindowsPlaces = { home: string; programFiles: string[] }

/** Whether a folder is the client's alone. An update of any other one would replace or delete files of strangers. */
export function isOwnedInstallRoot(dir: string, exists: Exists = existsSync, env = defaultEnv()): boolean {
  const folder = normalizeWinPath(dir)
  // A drive or a share as a whole has no name.
  const { base } = win32.parse(folder)
  const names = [OWNED_INSTALL_DIR_NAME, LEGACY_INSTALL_DIR_NAME].map((name) => name.toLowerCase())
  // Somebody may be called like the client.
  const shared = [env.home, ...env.programFiles].map(normalizeWinPath)
  if (!names.includes(base) || shared.includes(folder)) return false
  return [...WINDOWS_CLIENT_EXE_NAMES, APPLICATION].some((name) => exists(win32.join(dir.trim(), name)))
}

/** For ways that would replace the whole folder. */
export function needOwnedRoot(installRoot: string): void {
  if (!isOwnedInstallRoot(installRoot))
    throw new Error(`Install folder is not a Brondal folder: ${installRoot}`)
}

/** Where a setup program may install to: into a folder of its own, if this one belongs to others. */
export function resolveSafeInstallTarget(
  installRoot: string,
  exists?: Exists,
  env?: WindowsPlaces,
): { owned: boolean; target: string } {
  const owned = isOwnedInstallRoot(installRoot, exists, env)
  return { owned, target: owned ? installRoot : win32.join(installRoot, OWNED_INSTALL_DIR_NAME) }
}

export const programFilesFolders = ({ env } = process): string[] => [
  env.ProgramFiles || 'C:\\Program Files',
  env['ProgramFiles(x86)'] || 'C:\\Program Files (x86)',
  env.ProgramW6432 || 'C:\\Program Files',
]

/** For comparisons: Windows knows one folder by many spellings. */
export function normalizeWinPath(dir: string): string {
  const trimmed = dir.trim()
  if (!trimmed) return ''
  const path = win32.normalize(trimmed).toLowerCase()
  return path.length > 3 ? path.replace(/\\+$/, '') : path
}

const defaultEnv = (): WindowsPlaces => ({
  home: process.env.USERPROFILE || homedir(),
  programFiles: programFilesFolders(),
})
