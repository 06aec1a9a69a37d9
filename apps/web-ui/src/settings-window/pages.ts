/*
 * Gathers the settings pages, those kept here and those the subjects bring, into one list ordered
 * by place, and finds the page for a name. A page carries a load function instead of its view, so
 * the list can be built without having the code of each page at hand.
 */
import type { SettingsPage, SettingsPageId, Subject } from '../store/subject.ts'
import { SUBJECTS } from '../subjects.ts'
import { ApplicationSettings } from './ApplicationSettings.tsx'
import { LanguageSettings } from './LanguageSettings.tsx'

type Pages = NonNullable<Subject<object>['settingsPages']>
export type NamedPage = SettingsPage & { id: SettingsPageId }

/** These belong to no subject. */
const OWN_PAGES: Pages = {
  application: {
    section: 'general',
    place: 20,
    icon: 'client-settings',
    // The component is already imported. The async function gives it the same shape as pages that
    // must first be fetched.
    load: async () => ApplicationSettings,
  },
  language: {
    section: 'general',
    place: 40,
    icon: 'client-about',
    load: async () => LanguageSettings,
  },
  extensions: {
    section: 'audio',
    place: 90,
    icon: 'client-plugins',
    // The import runs when load is called, and the module then has a loader of its own to wait
    // for.
    load: async () => (await import('../extensions/ExtensionsSettings.tsx')).loadExtensionsSettings(),
  },
}

/**
 * Later entries win, so a subject's page would replace one of these with the same id. Subjects
 * without pages give undefined, which Object.assign skips. The fresh target leaves OWN_PAGES
 * unchanged.
 */
const pages: Pages = Object.assign(
  {},
  OWN_PAGES,
  ...Object.values(SUBJECTS).map(({ settingsPages }) => settingsPages),
)

/** The pages of the settings window, in the order of its navigation. */
export const SETTINGS_PAGES: readonly NamedPage[] = Object.entries(pages)
  .map(([id, page]) => ({ ...page, id: id as SettingsPageId }))
  .sort((a, b) => a.place - b.place)

/**
 * Names that an address or a stored setting may still carry, with the page each one leads to now.
 */
const FORMER_NAMES: Record<string, SettingsPageId> = { audio: 'microphone', profiles: 'application' }

/** The page that was asked for, else the one that people saw last. */
export function parseSettingsPage(asked: string | null, last: string, pages = SETTINGS_PAGES): NamedPage {
  // The own-property check keeps a name like "toString" from yielding an inherited function. A
  // missing name becomes empty text and finds no page.
  const find = (name = '') =>
    pages.find(({ id }) => id === (Object.hasOwn(FORMER_NAMES, name) ? FORMER_NAMES[name] : name))
  // "sounds" after "chat" finds nothing and falls back to chat. "toString" after "profiles" fails
  // too, and the last name then leads to application. The final assertion relies on the list
  // having an application page.
  return find(asked?.trim()) ?? find(last) ?? find('application')!
}
