import { randomBytes, randomUUID } from 'node:crypto'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import path from 'node:path'
import { runPowerShell } from './powershell.ts'
import { runProgram } from './run-program.ts'

/**
 * The key for the application's secrets, as the system's secret store of this user keeps it. 'locked' means that
 * the store exists but does not give the key now: values written with it are still good later.
 */
export type SecretKey = Buffer | 'locked' | 'unavailable'

/** Makes the key where the store has none yet. It never replaces one, since that would lose every value. */
export function fetchSecretKey(application: string): Promise<SecretKey> {
  if (process.platform === 'win32') return fetchFromWindows(application)
  if (process.platform === 'darwin') return fetchFromKeychain(application)
  return fetchFromSecretService(application)
}

const newKey = () => randomBytes(32).toString('base64')

function keyFrom(text: string | undefined): SecretKey {
  const key = Buffer.from(text ?? '', 'base64')
  return key.length === 32 ? key : 'locked'
}

/** The store may ask the user for a password, who may not be there. */
const UNLOCK_WITHIN_MS = 60_000

async function fetchFromSecretService(application: string): Promise<SecretKey> {
  const signal = AbortSignal.timeout(UNLOCK_WITHIN_MS)
  const attributes = ['application', application, 'use', 'storage key']
  const search = () => runProgram('secret-tool', ['search', '--all', '--unlock', ...attributes], { signal })
  const found = await search()
  if (signal.aborted) return 'locked'
  if (found.code !== 0) return 'unavailable'
  if (found.output) return oldestKey(found.output)

  // Each key is an entry of its own. Some stores hide their entries while they are locked, and open for storing:
  // the key from before then shows up beside the new one, and wins.
  const store = ['store', `--label=${application} storage key`, ...attributes, 'id', randomUUID()]
  const stored = await runProgram('secret-tool', store, { signal, input: newKey() })
  return stored.code === 0 ? oldestKey((await search()).output) : 'locked'
}

/** Entries are printed one after the other; a locked one has no line for its secret. */
function oldestKey(entries: string): SecretKey {
  const [oldest] = entries
    .split(/^(?=\[)/m)
    .map((entry) => ({
      secret: /^secret = (.*)$/m.exec(entry)?.[1],
      created: /^created = (.*)$/m.exec(entry)?.[1],
    }))
    .sort((a, b) => (a.created ?? '').localeCompare(b.created ?? ''))
  return keyFrom(oldest?.secret)
}

const NO_SUCH_ENTRY = 44

async function fetchFromKeychain(application: string): Promise<SecretKey> {
  const search = () =>
    runProgram('security', ['find-generic-password', '-s', application, '-a', 'storage key', '-w'])
  const found = await search()
  if (found.code !== NO_SUCH_ENTRY) return found.code === 0 ? keyFrom(found.output) : 'locked'
  // In its interactive form the tool reads the command, and with it the key, from standard input.
  const service = application.replace(/["\\]/g, '\\$&')
  const input = `add-generic-password -s "${service}" -a "storage key" -w "${newKey()}"\n`
  await runProgram('security', ['-i'], { input })
  const stored = await search()
  return stored.code === 0 ? keyFrom(stored.output) : 'unavailable'
}

/** Windows only encrypts for its user: the encrypted key lies in a file that stays on this computer. */
async function fetchFromWindows(application: string): Promise<SecretKey> {
  const folder = path.join(process.env.LOCALAPPDATA ?? path.join(homedir(), 'AppData/Local'), application)
  const file = path.join(folder, 'storage-key')
  const read = () => readFileSync(file, 'utf8')
  let stored: string
  try {
    stored = read()
  } catch {
    const made = await runPowerShell(PROTECT, newKey())
    if (made.code !== 0) return 'unavailable'
    mkdirSync(folder, { recursive: true })
    try {
      writeFileSync(file, made.output, { flag: 'wx' })
    } catch (error) {
      // Another instance was quicker: its key counts.
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
    }
    stored = read()
  }
  const opened = await runPowerShell(UNPROTECT, stored)
  return opened.code === 0 ? keyFrom(opened.output) : 'locked'
}

const PROTECT = `
Add-Type -AssemblyName System.Security
$bytes = [Convert]::FromBase64String($given)
Answer ([Convert]::ToBase64String([Security.Cryptography.ProtectedData]::Protect($bytes, $null, 'CurrentUser')))
`

const UNPROTECT = `
Add-Type -AssemblyName System.Security
$bytes = [Convert]::FromBase64String($given)
Answer ([Convert]::ToBase64String([Security.Cryptography.ProtectedData]::Unprotect($bytes, $null, 'CurrentUser')))
`
