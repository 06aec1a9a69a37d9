import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import path from 'node:path'
import { desktopExec, desktopText } from './desktop-entry.ts'
import { runProgram } from './run-program.ts'
import { isInRegistry, windowsCommand, writeRegistry } from './windows-registry.ts'

/** The program that gets an address of the scheme as its last argument, and the name people see for it. */
type SchemeCommand = { path: string; args: string[]; name?: string }

/** Answers false where the system takes no registration, as on macOS, which reads schemes from the bundle. */
export async function registerUrlScheme(scheme: string, command: SchemeCommand): Promise<boolean> {
  checkName(scheme)
  if (process.platform === 'darwin') return false
  if (isUrlSchemeRegistered(scheme, command)) return true
  return process.platform === 'win32' ? registerInRegistry(scheme, command) : registerOnLinux(scheme, command)
}

/** Whether the system opens addresses of the scheme with exactly this command. */
export function isUrlSchemeRegistered(scheme: string, command: SchemeCommand): boolean {
  checkName(scheme)
  if (process.platform === 'darwin') return false
  if (process.platform === 'win32') {
    return isInRegistry(`${classKey(scheme)}\\shell\\open\\command`, registryCommand(command))
  }
  return readText(entryFile(scheme)) === desktopEntry(scheme, command) && isDefaultHandler(scheme)
}

function checkName(scheme: string) {
  if (!/^[a-z][a-z0-9+.-]*$/.test(scheme)) throw new Error(`Not the name of a URL scheme: ${scheme}`)
}

const classKey = (scheme: string) => `HKCU\\Software\\Classes\\${scheme}`

function registryCommand({ path: program, args }: SchemeCommand): string {
  return `${windowsCommand([program, ...args])} "%1"`
}

function registerInRegistry(scheme: string, command: SchemeCommand): boolean {
  const key = classKey(scheme)
  return (
    writeRegistry(key, undefined, `URL:${scheme}`) &&
    writeRegistry(key, 'URL Protocol', '') &&
    writeRegistry(`${key}\\shell\\open\\command`, undefined, registryCommand(command))
  )
}

async function registerOnLinux(scheme: string, command: SchemeCommand): Promise<boolean> {
  const file = entryFile(scheme)
  mkdirSync(path.dirname(file), { recursive: true })
  writeFileSync(file, desktopEntry(scheme, command))
  const { code } = await runProgram('xdg-mime', [
    'default',
    path.basename(file),
    `x-scheme-handler/${scheme}`,
  ])
  return code === 0
}

function desktopEntry(scheme: string, { path: program, args, name }: SchemeCommand): string {
  return [
    '[Desktop Entry]',
    'Type=Application',
    `Name=${desktopText(name ?? path.basename(program))}`,
    `Exec=${desktopExec([program, ...args])} %u`,
    `MimeType=x-scheme-handler/${scheme};`,
    'NoDisplay=true',
    'Terminal=false',
    '',
  ].join('\n')
}

function entryFile(scheme: string): string {
  const dataFolder = process.env.XDG_DATA_HOME || path.join(homedir(), '.local/share')
  return path.join(dataFolder, 'applications', `${scheme}-url-handler.desktop`)
}

/** Read from the user's own list: asking xdg-mime takes a quarter of a second, and every start asks. */
function isDefaultHandler(scheme: string): boolean {
  const configFolder = process.env.XDG_CONFIG_HOME || path.join(homedir(), '.config')
  const lines = readText(path.join(configFolder, 'mimeapps.list')).split('\n')
  const chosen = lines.find((line) => line.startsWith(`x-scheme-handler/${scheme}=`))
  return chosen?.split('=')[1]?.split(';')[0] === path.basename(entryFile(scheme))
}

function readText(file: string): string {
  try {
    return readFileSync(file, 'utf8')
  } catch {
    return ''
  }
}
