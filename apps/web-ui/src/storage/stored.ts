/** A text from local storage. A storage that refuses counts as empty: settings then have their defaults. */
export function readStored(key: string): string | null {
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}

/** A list or record from local storage. null without one, and for what nobody can read any more. */
export function readStoredJson(key: string): unknown {
  try {
    return JSON.parse(readStored(key) ?? 'null')
  } catch {
    return null
  }
}

export function readStoredSwitch(key: string, byDefault: boolean): boolean {
  const stored = readStored(key)
  return stored === null ? byDefault : stored === 'true' || stored === '1'
}

/** What cannot be stored holds until the window closes. */
export function writeStored(key: string, text: string): void {
  try {
    localStorage.setItem(key, text)
  } catch {}
}

export function removeStored(key: string): void {
  try {
    localStorage.removeItem(key)
  } catch {}
}
