import fs from 'node:fs'
import { join } from 'node:path'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import { PRODUCT } from '@brondal/shared/product.ts'

/** From when the client had other names. */
const LEGACY_USER_DATA_DIR_NAMES = ['Quorvelle 2', 'vadudivudoz']
const PORTABLE_DATA_DIR_NAME = 'Brondal2-data'
const LEGACY_PORTABLE_DATA_DIR_NAMES = ['Quorvelle2-data']
/** In a former folder whose disk knows no links: it is used where it is. */
const NO_LINK_MARKER = '.brondal-nolink'

/** What has happened to the folder. It is chosen before there is a log. */
export const dataFolderNotes: { level: 'info' | 'warn'; text: string }[] = []

/** The folder of a user's data. One of a former name moves there, with all that people have set up. */
export const resolveInstalledUserDataDir = (appData: string): string =>
  resolveBrandedDataDir(appData, PRODUCT.name, LEGACY_USER_DATA_DIR_NAMES)

/** The same for a client on a stick. */
export const resolvePortableUserDataDir = (portableDir: string): string =>
  resolveBrandedDataDir(portableDir, PORTABLE_DATA_DIR_NAME, LEGACY_PORTABLE_DATA_DIR_NAMES)

function resolveBrandedDataDir(parent: string, name: string, formerNames: string[]): string {
  const current = join(parent, name)
  if (hasProfile(current)) return current
  const former = formerNames.map((name) => join(parent, name)).find(hasProfile)
  if (!former) return current
  if (fs.existsSync(join(former, NO_LINK_MARKER))) {
    note('info', `using legacy folder ${former} in place (directory links unsupported)`)
    return former
  }
  return makeWay(current, former) ? moveAndLink(former, current) : former
}

const hasProfile = (folder: string) =>
  ['settings', 'Local Storage'].some((name) => fs.existsSync(join(folder, name)))

/** Whatever lies there is no profile, but may be somebody's all the same. */
function makeWay(current: string, former: string): boolean {
  try {
    if (!fs.existsSync(current)) return true
    if (fs.readdirSync(current).length === 0) {
      fs.rmdirSync(current)
      return true
    }
    const aside = `${current}.unused-${Date.now()}`
    fs.renameSync(current, aside)
    note('warn', `${current} had no profile; moved it aside to ${aside}`)
    return true
  } catch (error) {
    note(
      'warn',
      `${current} exists without a profile and could not be moved aside (${errorMessage(error)}); using legacy folder ${former} in place`,
    )
    return false
  }
}

/** The former path leads to the new one, for the client of before that may still be installed. */
function moveAndLink(former: string, current: string): string {
  try {
    fs.renameSync(former, current)
  } catch (error) {
    note(
      'warn',
      `could not move ${former} → ${current} (${errorMessage(error)}); using legacy folder in place, retry next start`,
    )
    return former
  }
  try {
    fs.symlinkSync(current, former, process.platform === 'win32' ? 'junction' : 'dir')
    note('info', `migrated settings from ${former} → ${current} (old path linked)`)
    return current
  } catch (error) {
    return moveBack(former, current, errorMessage(error))
  }
}

function moveBack(former: string, current: string, reason: string): string {
  try {
    fs.renameSync(current, former)
  } catch (error) {
    note(
      'warn',
      `moved ${former} → ${current} but neither the link (${reason}) nor the rollback (${errorMessage(error)}) worked; using ${current}`,
    )
    return current
  }
  note('warn', `could not link ${former} → ${current} (${reason}); rolled back, using legacy folder in place`)
  try {
    fs.writeFileSync(join(former, NO_LINK_MARKER), `${reason}\n`)
  } catch {
    // The next start tries it again.
  }
  return former
}

const note = (level: 'info' | 'warn', text: string) =>
  void dataFolderNotes.push({ level, text: `[userData] ${text}` })
