import { mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { nativeTheme } from '../native-theme.ts'

/** What a browser offers its user, and an application must not: there are no switches for it. */
const PREFERENCES = {
  autofill: { credit_card_enabled: false, profile_enabled: false },
  credentials_enable_service: false,
  // Else it connects to where a link leads as soon as people press it.
  net: { network_prediction_options: 2 },
  translate: { enabled: false },
}

export const COLOR_SCHEMES = { system: 0, light: 1, dark: 2 }

/** Of what Chromium shows before a page. It asks the desktop otherwise, whatever its switches say. */
export const chosenColors = () => ({ color_scheme2: COLOR_SCHEMES[nativeTheme.themeSource] })

export const preferencesFile = (profile: string) => path.join(profile, 'Default/Preferences')

/** Makes the folder in which Chromium keeps what the pages store, the first time. */
export function prepareProfile(profile: string, browser = {}): void {
  const file = preferencesFile(profile)
  mkdirSync(path.dirname(file), { recursive: true, mode: 0o700 })
  try {
    const preferences = { ...PREFERENCES, browser: { theme: chosenColors(), ...browser } }
    writeFileSync(file, JSON.stringify(preferences), { flag: 'wx' })
  } catch (error) {
    // From then on the file is Chromium's.
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
  }
}
