import type { Dirent } from 'node:fs'
import { mkdir, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { runProgram } from '@brondal/shell/system/run-program.ts'
import { toVersion, type Version } from '../application/version.ts'
import { findLinkOut } from '../files/links-out.ts'
import { Failure } from '../i18n/failure.ts'
import type { PreparedUpdate } from './contract.ts'

/** Of the folders that packages are unpacked to. */
export const EXTRACT_PREFIX = 'brd2_update_'

/** Our own programs of every system, by today's and by the former name. */
const SETUP = /^(?:brondal2|quorvelle2)-setup.*\.exe$/i
const SETUP_OF_TODAY = /^brondal2-setup/i
const WINDOWS_CLIENT = /^(?:brondal|quorvelle) 2\.exe$/i
const LINUX_CLIENT = /^(?:brondal2|quorvelle2)$/i
const APPIMAGE = /^(?:brondal2|quorvelle2).*\.appimage$/i
const HELPER = /^update-installer(?:\.exe)?$/i

const MAJOR_VERSION = 2
const STAMPS = ['win-unpacked', 'linux-unpacked', '.'].map((folder) => join(folder, 'app-info.json'))

type Installer = Pick<PreparedUpdate, 'updateInstallerExecutable' | 'installerType'>

/** Where the next package goes. */
export function newExtractFolder(): string {
  const name = Math.random().toString(36).slice(2).padEnd(7, '0').slice(0, 7)
  return join(tmpdir(), EXTRACT_PREFIX + name)
}

/** Unpacks a package into a new folder, and finds what installs it. What is of no use leaves nothing behind. */
export async function unpackPackage(archive: string, folder: string, current: Version): Promise<Installer> {
  // Nobody else may put anything in: the administrator may have to copy it.
  await mkdir(folder, { mode: 0o700 })
  try {
    const { code, errors } = await runProgram(tarProgram(), ['-xf', archive, '-C', folder])
    // It names every file that did not fit on a full disk.
    const [reason = ''] = errors.trim().split('\n', 1)
    if (code !== 0) throw new Failure('archive.notUnpacked', { reason })
    return await inspectPackage(folder, current)
  } catch (error) {
    await rm(folder, { recursive: true, force: true })
    throw error
  }
}

/** Refuses what is no newer client of ours for this system. */
export async function inspectPackage(
  folder: string,
  current: Version,
  platform: string = process.platform,
): Promise<Installer> {
  const link = await findLinkOut(folder)
  if (link) throw new Failure('updates.holdsLink', { link })
  const version = await readPackageVersion(folder)
  if (version && (version.major !== MAJOR_VERSION || !version.newerThan(current, true)))
    throw new Failure('updates.wrongVersion', { version: version.toString() })
  const entries = await readdir(folder, { recursive: true, withFileTypes: true })
  const systems = systemsOf(entries)
  const fits = platform === 'darwin' ? systems.length > 0 : systems.includes(platform)
  if (!fits) throw new Failure(systems.length > 0 ? 'updates.otherSystem' : 'updates.noClient')
  const installer = findInstaller(folder, entries, platform)
  if (!installer) throw new Failure('updates.noClient')
  return installer
}

/** What a package says of itself. Undefined if it says nothing. */
export async function readPackageVersion(folder: string): Promise<Version | undefined> {
  for (const stamp of STAMPS) {
    try {
      const { clientVersion } = JSON.parse(await readFile(join(folder, stamp), 'utf8'))
      return toVersion(clientVersion ?? { major: 0, minor: 0, patch: 0 })
    } catch {
      // It may lie in another place.
    }
  }
  return undefined
}

function systemsOf(entries: Dirent[]): string[] {
  const has = (...names: RegExp[]) =>
    entries.some((entry) => entry.isFile() && names.some((name) => name.test(entry.name)))
  return [...(has(SETUP, WINDOWS_CLIENT) ? ['win32'] : []), ...(has(LINUX_CLIENT, APPIMAGE) ? ['linux'] : [])]
}

function findInstaller(folder: string, entries: Dirent[], platform: string): Installer | undefined {
  const filesOf = (name: RegExp) => entries.filter((entry) => entry.isFile() && name.test(entry.name))
  const isOnTop = ({ parentPath }: Dirent) => parentPath === folder
  const holds = (parent: Dirent, wanted: RegExp) =>
    entries.some(({ parentPath, name }) => wanted.test(name) && parentPath === pathOf(parent))
  const unpacked = (name: RegExp, client: RegExp) =>
    entries
      .filter((entry) => entry.isDirectory() && name.test(entry.name))
      .find((entry) => holds(entry, /^resources$/) && holds(entry, client))
  const as = (installerType: Installer['installerType'], entry?: Dirent) =>
    entry && { installerType, updateInstallerExecutable: pathOf(entry) }

  const helper = as('native-updater', filesOf(HELPER).at(-1))
  if (helper) return helper
  if (platform === 'linux') {
    const images = filesOf(APPIMAGE)
    return (
      as('folder-update', unpacked(/^linux-unpacked$/i, LINUX_CLIENT)) ??
      as('appimage', images.findLast(isOnTop) ?? images[0])
    )
  }
  const rank = (setup: Dirent) => Number(isOnTop(setup)) * 2 + Number(SETUP_OF_TODAY.test(setup.name))
  const [setup] = filesOf(SETUP).sort((a, b) => rank(b) - rank(a))
  return as('setup-installer', setup) ?? as('folder-update', unpacked(/^win-unpacked$/i, WINDOWS_CLIENT))
}

const pathOf = ({ parentPath, name }: Dirent) => join(parentPath, name)

/** Others of that name on Windows take "C:" for a computer. */
const tarProgram = () =>
  process.platform === 'win32' ? join(process.env.SystemRoot ?? 'C:\\Windows', 'System32/tar.exe') : 'tar'
