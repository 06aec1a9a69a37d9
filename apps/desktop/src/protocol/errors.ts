import { ERROR_INSUFFICIENT_PERMISSIONS } from '@brondal/shared/errors/error-codes.ts'
import { errorId, errorKey, errorMessage } from '@brondal/shared/errors/error-text.ts'
import type { NotifyRow } from './rows.ts'

export { ERROR_INSUFFICIENT_PERMISSIONS, errorMessage }

/** The server's id of a refused command, 0 for any other failure. */
export function commandErrorId(error: unknown): number {
  return errorId(error) ?? 0
}

/**
 * What the server itself has said about a failure, with its error id. Our own words are for people: they change with
 * the language, and a program finds nothing in them.
 */
export function wordsOfServer(error: unknown): string {
  if (errorKey(error) === undefined) return errorMessage(error)
  const { id = '', extraMsg = '' } = Object(error)
  return `${id} ${extraMsg}`
}

/** Servers answer an empty list with an error: what came until then is the whole list. */
export function isEmptyOrPartialListError(error: unknown): boolean {
  return [1281, 795, 1282].includes(commandErrorId(error))
}

export function isCommandTimeoutError(error: unknown): boolean {
  return errorKey(error) === 'commandError.timeout'
}

/** The server is too old for the command. */
export function isCommandNotFoundError(error: unknown): boolean {
  return commandErrorId(error) === 256
}

/** An edit that asked for what is there already. */
export function isNoModificationError(error: unknown): boolean {
  return commandErrorId(error) === 1283
}

/** The first row of an error reply. */
export function normalizeErrorParams(raw: unknown): NotifyRow | undefined {
  const row: unknown = Array.isArray(raw) ? raw[0] : raw
  if (typeof row !== 'object' || row === null || Array.isArray(row)) return undefined
  const given = Object.entries(row).filter(([, value]) => value !== null && value !== undefined)
  return Object.fromEntries(given.map(([key, value]) => [key, String(value)]))
}

/** What people call the file that an error reply is about. */
export function describeMissingServerFile(row: NotifyRow): string {
  const names = [row.name, row.path, row.filename, row.file_name, row.extra_msg]
    .map((name) => (name ?? '').trim())
    .filter(Boolean)
  for (const name of names) {
    const [, iconId, avatar] = /^\/?(?:icon_(-?\d+)|avatar_(.+))$/i.exec(name) ?? []
    if (iconId) return `Icon ${Number(iconId) >>> 0} (/${name.replace(/^\//, '')})`
    if (avatar) return `Avatar ${avatar}`
  }
  return names[0] ?? ''
}
