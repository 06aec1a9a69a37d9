import type { Texts, TextTable } from './texts.ts'

type Language = {
  /** What those who read another one call it. */
  name: keyof Texts
  /** How dates, times, numbers and sorted names are written. The first that the system knows counts. */
  intl: string | string[]
  /** Left to right, where it is not said. */
  direction?: 'rtl'
  /** Whose flag stands for it. */
  country: string
  /** Older versions stored a label in place of the code. */
  formerly: RegExp
  /** The emoji with their names. A language without them has the English ones. */
  loadEmoji?(): Promise<string>
} & Catalog

/** What a language lacks reads English. */
type Catalog = { isWhole: true; load(): Promise<Texts> } | { isWhole?: never; load(): Promise<TextTable> }

/** All that is to be said about each language, in the order in which people see them. */
const languages = {
  en: {
    name: 'settings.language.name.en',
    intl: 'en-US',
    country: 'GB',
    formerly: /\benglish\b|🇬🇧/,
    isWhole: true,
    load: async () => (await import('./catalogs/en.ts')).en,
    loadEmoji: async () => (await import('./emoji/en.ts')).en,
  },
  nl: {
    name: 'settings.language.name.nl',
    intl: 'nl-NL',
    country: 'NL',
    formerly: /\bniederländisch\b|dutch|🇳🇱/,
    load: async () => (await import('./catalogs/nl.ts')).nl,
  },
  pt: {
    name: 'settings.language.name.pt',
    intl: 'pt-PT',
    country: 'PT',
    formerly: /\bportugiesisch\b|portuguese|🇵🇹/,
    load: async () => (await import('./catalogs/pt.ts')).pt,
  },
  hu: {
    name: 'settings.language.name.hu',
    intl: 'hu-HU',
    country: 'HU',
    formerly: /\bungarisch\b|hungarian|🇭🇺/,
    load: async () => (await import('./catalogs/hu.ts')).hu,
  },
  es: {
    name: 'settings.language.name.es',
    intl: 'es-ES',
    country: 'ES',
    formerly: /\bspanisch\b|spanish|🇪🇸/,
    load: async () => (await import('./catalogs/es.ts')).es,
  },
  de: {
    name: 'settings.language.name.de',
    intl: 'de-DE',
    country: 'DE',
    formerly: /\bdeutsch\b|🇩🇪/,
    isWhole: true,
    load: async () => (await import('./catalogs/de.ts')).de,
    loadEmoji: async () => (await import('./emoji/de.ts')).de,
  },
  ru: {
    name: 'settings.language.name.ru',
    intl: 'ru-RU',
    country: 'RU',
    formerly: /\brussisch\b|russian|🇷🇺/,
    load: async () => (await import('./catalogs/ru.ts')).ru,
  },
  be: {
    name: 'settings.language.name.be',
    // Chromium knows none of its own. They look like the Russian ones of the same country.
    intl: ['be-BY', 'ru-BY'],
    country: 'BY',
    formerly: /\bbelarusian\b|belarusisch|беларус|🇧🇾/,
    load: async () => (await import('./catalogs/be.ts')).be,
  },
  fa: {
    name: 'settings.language.name.fa',
    intl: 'fa-IR',
    direction: 'rtl',
    country: 'IR',
    formerly: /\bpersian\b|farsi|persisch|فارسی|🇮🇷/,
    load: async () => (await import('./catalogs/fa.ts')).fa,
  },
  it: {
    name: 'settings.language.name.it',
    intl: 'it-IT',
    country: 'IT',
    formerly: /\bitalienisch\b|italian|🇮🇹/,
    load: async () => (await import('./catalogs/it.ts')).it,
  },
  tr: {
    name: 'settings.language.name.tr',
    intl: 'tr-TR',
    country: 'TR',
    formerly: /\btürkisch\b|turkish|🇹🇷/,
    load: async () => (await import('./catalogs/tr.ts')).tr,
  },
  pl: {
    name: 'settings.language.name.pl',
    intl: 'pl-PL',
    country: 'PL',
    formerly: /\bpolnisch\b|polish|🇵🇱/,
    load: async () => (await import('./catalogs/pl.ts')).pl,
  },
} satisfies Record<string, Language>

export type LocaleCode = keyof typeof languages
export const LANGUAGES: Readonly<Record<LocaleCode, Language>> = languages
export const LOCALES = Object.keys(LANGUAGES) as LocaleCode[]
export const DEFAULT_LOCALE = 'de'

export const isLocaleCode = (value: unknown): value is LocaleCode =>
  typeof value === 'string' && Object.hasOwn(LANGUAGES, value)

export const isRtlLocale = (locale: LocaleCode): boolean => LANGUAGES[locale].direction === 'rtl'

/** For what is written in German and English only, such as the news. */
export const germanOrEnglish = (locale: LocaleCode): 'de' | 'en' => (locale === 'de' ? 'de' : 'en')

/** The language for a system locale such as 'en-US'. */
export function resolveLocaleFromSystem(systemLocale: string): LocaleCode {
  const language = systemLocale.split('-', 1)[0]?.toLowerCase()
  return isLocaleCode(language) ? language : DEFAULT_LOCALE
}

/** The language for a stored setting: a code, or the label that older versions stored in its place. */
export function migrateLanguageSetting(raw?: string | null): LocaleCode {
  const setting = raw?.trim() ?? ''
  if (isLocaleCode(setting)) return setting
  const label = setting.toLowerCase()
  // A label may name two languages. English counts before German, and German before the others.
  const codes: LocaleCode[] = ['en', 'de', ...LOCALES]
  return codes.find((code) => LANGUAGES[code].formerly.test(label)) ?? DEFAULT_LOCALE
}

/** The emoji in their groups, with their names in one language. */
export const loadEmoji = (locale: LocaleCode): Promise<string> =>
  (LANGUAGES[locale].loadEmoji ?? languages.en.loadEmoji)()
