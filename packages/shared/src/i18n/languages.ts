import { createTranslator, type TextTable, type Translator } from './translator.ts'

type Language = {
  /** How dates, times, numbers and sorted names are written. */
  intl: string
  /** Older versions stored a label in place of the code. */
  formerly: RegExp
  /** The texts, the first table that has one counts. A language without its own reads English. */
  load?(): Promise<TextTable[]>
}

/** Every language that people can choose. The former labels are tried in this order: one may name English as well. */
const languages = {
  en: {
    intl: 'en-US',
    formerly: /\benglish\b|🇬🇧/,
    load: async () => [(await import('./catalogs/en.ts')).en, (await import('./sentences/en.ts')).en],
  },
  de: {
    intl: 'de-DE',
    formerly: /\bdeutsch\b|🇩🇪/,
    load: async () => [(await import('./catalogs/de.ts')).de, (await import('./sentences/de.ts')).de],
  },
  nl: { intl: 'nl-NL', formerly: /\bniederländisch\b|dutch|🇳🇱/ },
  pt: { intl: 'pt-PT', formerly: /\bportugiesisch\b|portuguese|🇵🇹/ },
  hu: { intl: 'hu-HU', formerly: /\bungarisch\b|hungarian|🇭🇺/ },
  es: { intl: 'es-ES', formerly: /\bspanisch\b|spanish|🇪🇸/ },
  ru: { intl: 'ru-RU', formerly: /\brussisch\b|russian|🇷🇺/ },
  be: { intl: 'be-BY', formerly: /\bbelarusian\b|belarusisch|беларус|🇧🇾/ },
  fa: { intl: 'fa-IR', formerly: /\bpersian\b|farsi|persisch|فارسی|🇮🇷/ },
  it: { intl: 'it-IT', formerly: /\bitalienisch\b|italian|🇮🇹/ },
  tr: { intl: 'tr-TR', formerly: /\btürkisch\b|turkish|🇹🇷/ },
  pl: { intl: 'pl-PL', formerly: /\bpolnisch\b|polish|🇵🇱/ },
} satisfies Record<string, Language>

export type LocaleCode = keyof typeof languages
export const LANGUAGES: Readonly<Record<LocaleCode, Language>> = languages
export const DEFAULT_LOCALE = 'de'

export const isLocaleCode = (value: unknown): value is LocaleCode =>
  typeof value === 'string' && Object.hasOwn(LANGUAGES, value)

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
  const codes = Object.keys(LANGUAGES) as LocaleCode[]
  return codes.find((code) => LANGUAGES[code].formerly.test(label)) ?? DEFAULT_LOCALE
}

/** Loads the texts of one language, with the English ones behind them where it may lack some. */
export async function loadTranslator(locale: LocaleCode): Promise<Translator> {
  const own = (await LANGUAGES[locale].load?.()) ?? []
  const isWhole = locale === 'de' || locale === 'en'
  const tables = isWhole ? own : [...own, ...(await LANGUAGES.en.load!())]
  return createTranslator({ locale, intlLocale: LANGUAGES[locale].intl }, tables)
}

/** For the moment before any texts are there: each reads as its key. */
export const untranslated = createTranslator(
  { locale: DEFAULT_LOCALE, intlLocale: LANGUAGES[DEFAULT_LOCALE].intl },
  [],
)
