import { randomBytes } from 'node:crypto'
import { join } from 'node:path'
import { quarantineCorruptJson, readJsonFile, writeJsonAtomic } from '../../settings/json-store.ts'

const HWID_FORM = /^[0-9a-f]{32},[0-9a-f]{32}$/

let hwid: string | undefined

/** The id by which servers recognise this installation. Logs show only its first 8 characters. */
export function getInstallationHwid(): string {
  hwid ??= newHwid()
  return hwid
}

/** Takes the id from the settings, at start-up and before anybody asks for it. */
export function loadInstallationHwid(settingsFolder: string): string {
  hwid ??= readHwid(join(settingsFolder, 'hwid.json'))
  return hwid
}

function readHwid(path: string): string {
  const stored = readJsonFile(path)
  const known = stored.ok ? (stored.data as { hwid?: unknown } | null)?.hwid : undefined
  if (typeof known === 'string' && HWID_FORM.test(known)) return known
  if (!stored.ok && !stored.missing) quarantineCorruptJson(path)
  const fresh = newHwid()
  try {
    writeJsonAtomic(path, { hwid: fresh }, { pretty: true })
  } catch {
    // The id then lasts for this run.
  }
  return fresh
}

const newHwid = () => `${randomBytes(16).toString('hex')},${randomBytes(16).toString('hex')}`
