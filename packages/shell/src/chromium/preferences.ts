import { mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'

/** What a browser offers its user, and an application must not: there are no switches for it. */
const PREFERENCES = {
  autofill: { credit_card_enabled: false, profile_enabled: false },
  credentials_enable_service: false,
  translate: { enabled: false },
}

/** Makes the folder in which Chromium keeps what the pages store, the first time. */
export function prepareProfile(profile: string): void {
  const folder = path.join(profile, 'Default')
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  try {
    writeFileSync(path.join(folder, 'Preferences'), JSON.stringify(PREFERENCES), { flag: 'wx' })
  } catch (error) {
    // From then on the file is Chromium's.
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
  }
}
