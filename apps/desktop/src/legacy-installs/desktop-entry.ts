import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { basename, dirname, join } from 'node:path'
import { PRODUCT } from '@brondal/shared/product.ts'
import { rebrandText } from './former-brand.ts'

const LEGACY_DESKTOP_FILE = '/usr/share/applications/quorvelle2.desktop'
const LEGACY_EXECUTABLE = 'quorvelle2'
const ICON = 'resources/brand/logo-128.png'
/** Marks the entry as ours. Any other one belongs to the user. */
const OVERRIDE_KEY = 'X-Brondal-LegacyOverride'
const OWN_KEYS = ['StartupWMClass', 'TryExec', OVERRIDE_KEY]
const REBRANDED_KEYS = ['Comment', 'GenericName', 'Keywords', 'X-GNOME-FullName']

/** What the menus of the system still call by the former name, they call by today's through an entry of the user. */
export function syncLinuxLegacyDesktopEntry(
  execPath: string,
  { dataHome = xdgDataHome(), systemFile = LEGACY_DESKTOP_FILE } = {},
): void {
  const override = join(dataHome, 'applications', basename(systemFile))
  const known = existsSync(override) ? readFileSync(override, 'utf8') : undefined
  if (known !== undefined && !new RegExp(`^${OVERRIDE_KEY}\\s*=\\s*true\\s*$`, 'm').test(known)) return
  if (!existsSync(systemFile)) {
    if (known === undefined) return
    rmSync(override)
    console.info(`[desktop-entry] removed legacy override ${override} (system entry gone)`)
    return
  }
  const folder = dirname(execPath)
  if (!existsSync(join(folder, LEGACY_EXECUTABLE))) return
  const icon = join(folder, ICON)
  const content = rebrandLegacyDesktopEntry(
    readFileSync(systemFile, 'utf8'),
    existsSync(icon) ? icon : undefined,
  )
  if (content === known) return
  writeOverride(override, content)
  console.info(`[desktop-entry] wrote rebranded override ${override}`)
}

function rebrandLegacyDesktopEntry(content: string, icon?: string): string {
  const lines: string[] = []
  let group = ''
  let program: string | undefined
  /** Where the main group ends, without the blank lines behind it. */
  let end: number | undefined
  for (const line of content.replace(/\r?\n$/, '').split(/\r?\n/)) {
    group = /^\s*\[(.*)\]\s*$/.exec(line)?.[1]?.trim() ?? group
    const [, key = '', locale = '', value = ''] = /^([\w-]+)(\[[^\]]*\])?\s*=\s?(.*)$/.exec(line) ?? []
    const isMain = group === 'Desktop Entry'
    if (isMain && OWN_KEYS.includes(key)) continue
    if (isMain && key === 'Exec' && !locale) program = desktopExecProgram(value)
    const isRebranded = isMain ? REBRANDED_KEYS.includes(key) : key === 'Name' && group !== ''
    if (isMain && key === 'Name') lines.push(`Name${locale}=${PRODUCT.name}`)
    else if (isMain && key === 'Icon' && !locale && icon) lines.push(`Icon=${icon}`)
    else lines.push(isRebranded ? `${key}${locale}=${rebrandText(value)}` : line)
    if (isMain && line.trim()) end = lines.length
  }
  if (end !== undefined) {
    const tryExec = program ? [`TryExec=${program.replaceAll('\\', '\\\\')}`] : []
    lines.splice(end, 0, `StartupWMClass=${PRODUCT.name}`, ...tryExec, `${OVERRIDE_KEY}=true`)
  }
  return `${lines.join('\n')}\n`
}

/** The program of an Exec line, which may stand in quotes. */
function desktopExecProgram(exec: string): string | undefined {
  const [, quoted, plain] = /^\s*(?:"((?:[^"\\]|\\.)*)"|([^"\s]\S*))/.exec(exec) ?? []
  return quoted?.replace(/\\(.)/g, '$1') || plain?.replaceAll('\\s', ' ') || undefined
}

/** Whole or not at all: menus read it at any moment. */
function writeOverride(path: string, content: string): void {
  const temporary = `${path}.${process.pid}.tmp`
  mkdirSync(dirname(path), { recursive: true })
  try {
    writeFileSync(temporary, content)
    renameSync(temporary, path)
  } catch (error) {
    rmSync(temporary, { force: true })
    throw error
  }
}

function xdgDataHome(): string {
  const folder = process.env.XDG_DATA_HOME?.trim() ?? ''
  return folder.startsWith('/') ? folder : join(homedir(), '.local/share')
}
