import { readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { makerKeyFile } from './maker-key.ts'

// Beside the key, because it belongs to the clients that are out there, and not to this checkout.

const fileOf = (what: 'community-url' | 'version') => join(dirname(makerKeyFile()), what)

export const remember = (what: 'community-url' | 'version', text: string) => writeFileSync(fileOf(what), text)

/** Empty if nothing was packed yet. */
export function remembered(what: 'community-url' | 'version'): string {
  try {
    return readFileSync(fileOf(what), 'utf8')
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return ''
    throw error
  }
}
