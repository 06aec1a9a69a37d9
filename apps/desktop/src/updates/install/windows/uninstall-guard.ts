import { existsSync } from 'node:fs'
import { runProgram } from '@brondal/shell/system/run-program.ts'
import { isOwnedInstallRoot } from './owned-root.ts'

/** The product of our setup program. */
const UNINSTALL_KEY_GUID = '{6f1c2d0a-58b7-4b53-9d3e-2b7a90c4e815}'
const UNINSTALL_KEY = `Software\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\${UNINSTALL_KEY_GUID}`
const REG_WITHIN_MS = 10_000

/** An uninstaller deletes the whole folder it was installed to. One that would hit other people's files loses its command. */
export async function neutralizeForeignUninstallEntries(
  exists: (path: string) => boolean = existsSync,
): Promise<void> {
  for (const hive of ['HKCU', 'HKLM']) await guardEntry(hive, exists)
}

async function guardEntry(hive: string, exists: (path: string) => boolean): Promise<void> {
  const key = `${hive}\\${UNINSTALL_KEY}`
  const { code, output } = await runReg('query', key)
  const location = parseRegQueryValue(output, 'InstallLocation')
  if (code !== 0 || !location) return
  // The tool answers in the code page of consoles: what we cannot read may well be our own.
  if (location.includes('\uFFFD')) {
    console.info(`[install-guard] ${hive} InstallLocation is unreadable, and left alone: ${location}`)
    return
  }
  if (isOwnedInstallRoot(location, exists)) {
    console.info(`[install-guard] ${hive} InstallLocation owned: ${location}`)
    return
  }
  console.warn(
    `[install-guard] ${hive} InstallLocation NOT owned (${location}) - removing uninstall commands`,
  )
  for (const name of ['UninstallString', 'QuietUninstallString']) {
    if (parseRegQueryValue(output, name) === undefined) continue
    const deletion = await runReg('delete', key, '/v', name, '/f')
    if (deletion.code === 0) console.info(`[install-guard] deleted ${hive} ${name}`)
    else
      console.warn(`[install-guard] could not delete ${hive} ${name}: ${deletion.errors.trim() || 'unknown'}`)
  }
}

/** The data of a value, as the registry tool prints it: "    Name    REG_SZ    Data". */
function parseRegQueryValue(output: string, name: string): string | undefined {
  for (const line of output.split(/\r?\n/)) {
    const [, found, data] = /^\s+(\S.*?)\s{2,}REG_[A-Z_]+(?:\s{2,}(.*))?\s*$/.exec(line) ?? []
    if (found?.toLowerCase() === name.toLowerCase()) return data?.trim() ?? ''
  }
  return undefined
}

const runReg = (...args: string[]) =>
  runProgram('reg.exe', args, { signal: AbortSignal.timeout(REG_WITHIN_MS) })
