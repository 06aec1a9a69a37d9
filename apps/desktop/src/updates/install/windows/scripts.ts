import { execFile } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { join, win32 } from 'node:path'
import { WINDOWS_CLIENT_EXE_NAMES } from '../client-files.ts'

/** The variables of the scripts have the same names. */
type FolderCopy = {
  /** The unpacked client. */
  Source: string
  /** The installed one. */
  Destination: string
  Log: string
}

type FolderUpdate = Omit<FolderCopy, 'Source'> & {
  AppExe: string
  WaitPid: number
  NeedsElevation: boolean
  CopyScript: string
  /** Both scripts lie in it, and it goes with them. */
  ScriptFolder: string
  ElevationDenied: string
  UpdateFailed: string
  UpdateFailedTitle: string
}

export const copyScript = (values: FolderCopy) =>
  script(['copy.ps1'], {
    ...values,
    Application: 'app\\package.json',
    ClientNames: WINDOWS_CLIENT_EXE_NAMES,
  })

export const applyScript = (values: FolderUpdate) =>
  script(['elevated.ps1', 'apply.ps1'], {
    ...values,
    PowerShell: resolveWindowsPowerShellPath(),
    ClientNames: WINDOWS_CLIENT_EXE_NAMES,
  })

export const startElevatedScript = (program: string, args: string[], folder: string) =>
  script(['elevated.ps1', 'setup.ps1'], { Program: program, Arguments: args.join(' '), Folder: folder })

/** Runs a script that ends soon. */
export function runWindowsScript(text: string): Promise<{ code: number; errors: string }> {
  const command = Buffer.from(text, 'utf16le').toString('base64')
  const args = ['-NoProfile', '-ExecutionPolicy', 'Bypass', '-EncodedCommand', command]
  return new Promise((resolve, reject) => {
    // Windows hides the question for the administrator with the window of whoever asks.
    const child = execFile(
      resolveWindowsPowerShellPath(),
      args,
      { windowsHide: false },
      (error, _, errors) => {
        if (error && child.exitCode === null) reject(error)
        else resolve({ code: child.exitCode ?? 0, errors })
      },
    )
  })
}

export function resolveWindowsPowerShellPath({ SystemRoot, WINDIR } = process.env): string {
  const windows = SystemRoot || WINDIR || 'C:\\Windows'
  const path = win32.join(windows, 'System32\\WindowsPowerShell\\v1.0\\powershell.exe')
  return existsSync(path) ? path : 'powershell.exe'
}

/** A text of PowerShell that means the value itself. It takes typographic quotes for plain ones. */
const psSingleQuoteLiteral = (value: string): string => `'${value.replace(/['\u2018-\u201b]/g, '$&$&')}'`

type Value = string | number | boolean | string[]

function script(names: string[], values: Record<string, Value>): string {
  const lines = Object.entries(values).map(([variable, value]) => `$${variable} = ${literal(value)}`)
  const texts = names.map((name) => readFileSync(join(import.meta.dirname, name), 'utf8'))
  return [...lines, '', ...texts].join('\n').replace(/\r?\n/g, '\r\n')
}

function literal(value: Value): string {
  if (Array.isArray(value)) return `@(${value.map(psSingleQuoteLiteral).join(', ')})`
  if (typeof value === 'boolean') return `$${value}`
  return typeof value === 'string' ? psSingleQuoteLiteral(value) : String(value)
}
