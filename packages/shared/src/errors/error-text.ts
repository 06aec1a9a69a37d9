/** What a failure says to people, without what the page bridge puts before it. */
export function errorText(error: unknown): string {
  const text = errorMessage(error)
  return text.replace(/^Error invoking remote method '[^']*':\s*(?:Error:\s*)?/i, '').trim() || text.trim()
}

/** Why it failed, for a line that names the file already. Servers name it behind their reason. */
export const reasonBeside = (name: string, error: unknown): string =>
  errorText(error).replace(` (${name})`, '')

/** For a text behind which another sentence follows. Not every failure ends with a full stop. */
export const asSentence = (text: string): string => (/[.!?…]$/.test(text) ? text : `${text}.`)

/** The server's error id, which failures of server commands carry. */
export function errorId(error: unknown): number | undefined {
  if (typeof error !== 'object' || error === null || !('id' in error)) return undefined
  const { id } = error
  if (id === null || id === undefined || id === '') return undefined
  return Number.isFinite(Number(id)) ? Number(id) : undefined
}

/** The message as it is. Errors that cross the page bridge are no instances of the page's own Error. */
export function errorMessage(error: unknown): string {
  return String(typeof error === 'object' && error !== null && 'message' in error ? error.message : error)
}

/** The key of a failure of our own, mostly that of the text that it says: the program tells failures apart by that. */
export function errorKey(error: unknown): string | undefined {
  const key = typeof error === 'object' && error !== null && 'key' in error ? error.key : undefined
  return typeof key === 'string' ? key : undefined
}
