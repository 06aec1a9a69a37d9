import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { nativeTheme } from '../native-theme.ts'
import { FolderFailure } from './failure.ts'

/** What a browser offers its user, and an application must not: there are no switches for it. */
const PREFERENCES = {
  autofill: { credit_card_enabled: false, profile_enabled: false },
  credentials_enable_service: false,
  // Else it connects to where a link leads as soon as people press it.
  net: { network_prediction_options: 2 },
  translate: { enabled: false },
}

/**
 * Whatever Chromium is told that a page may do holds for all frames in it, also for foreign ones. They would show
 * notifications, and whoever may use a camera learns the computer's addresses. So our first page has these, by their
 * names in the preferences, before Chromium starts: what stands there is for that page alone.
 */
export const KEPT_PERMISSIONS: Record<string, string> = {
  camera: 'media_stream_camera',
  microphone: 'media_stream_mic',
  notifications: 'notifications',
}
const ALLOWED = 1

export const COLOR_SCHEMES = { system: 0, light: 1, dark: 2 }

/** Of what Chromium shows before a page. It asks the desktop otherwise, whatever its switches say. */
export const chosenColors = () => ({ color_scheme2: COLOR_SCHEMES[nativeTheme.themeSource] })

export const preferencesFile = (profile: string) => path.join(profile, 'Default/Preferences')

/** Makes the folder in which Chromium keeps what the pages store, the first time and when a fault has damaged it. */
export function prepareProfile(profile: string, browser = {}): void {
  const file = preferencesFile(profile)
  // From the first start on, the file is Chromium's.
  if (isReadable(file)) return
  try {
    mkdirSync(path.dirname(file), { recursive: true, mode: 0o700 })
    const preferences = { ...PREFERENCES, browser: { theme: chosenColors(), ...browser } }
    writeFileSync(file, JSON.stringify(preferences))
  } catch (error) {
    throw new FolderFailure(profile, { cause: error })
  }
}

function isReadable(file: string): boolean {
  try {
    return Boolean(JSON.parse(readFileSync(file, 'utf8')))
  } catch {
    return false
  }
}

/** For pages of this origin. What the application refuses them, Chromium is told later. */
export function keepPermissions(profile: string, origin: string): void {
  const pattern = `${origin}:80,*`
  changePreferences(profile, (preferences) => {
    const { exceptions = {}, ...others } = preferences.profile?.content_settings ?? {}
    const kept = Object.values(KEPT_PERMISSIONS).map((name) => [
      name,
      { ...exceptions[name], [pattern]: { setting: ALLOWED } },
    ])
    const content_settings = { ...others, exceptions: { ...exceptions, ...Object.fromEntries(kept) } }
    preferences.profile = { ...preferences.profile, content_settings }
  })
}

/** Has to happen while no Chromium uses the profile. What cannot be read, Chromium writes anew. */
export function changePreferences(
  profile: string,
  // biome-ignore lint/suspicious/noExplicitAny: Chromium keeps hundreds of things there, each in its own way.
  change: (preferences: any) => void,
): void {
  const file = preferencesFile(profile)
  try {
    const preferences = JSON.parse(readFileSync(file, 'utf8'))
    change(preferences)
    writeFileSync(`${file}.new`, JSON.stringify(preferences), { mode: 0o600 })
    renameSync(`${file}.new`, file)
  } catch (error) {
    console.warn('[shell] preferences not changed:', error)
  }
}
