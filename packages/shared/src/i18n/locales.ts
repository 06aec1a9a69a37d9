export const LOCALES = ['de', 'en', 'nl', 'pt', 'hu', 'es', 'ru', 'it', 'tr', 'pl', 'fa', 'be'] as const
export type LocaleCode = (typeof LOCALES)[number]

export const DEFAULT_LOCALE = 'de'

/** How dates, times, numbers and sorted names are written in each language. */
export const LOCALE_INTL: Record<LocaleCode, string> = {
  de: 'de-DE',
  en: 'en-US',
  nl: 'nl-NL',
  pt: 'pt-PT',
  hu: 'hu-HU',
  es: 'es-ES',
  ru: 'ru-RU',
  it: 'it-IT',
  tr: 'tr-TR',
  pl: 'pl-PL',
  fa: 'fa-IR',
  be: 'be-BY',
}

export const isLocaleCode = (value: unknown): value is LocaleCode =>
  (LOCALES as readonly unknown[]).includes(value)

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
  return OLD_LABELS.find(([, pattern]) => pattern.test(label))?.[0] ?? DEFAULT_LOCALE
}

/** The first match counts, so English comes first: a label may name it beside another language. */
const OLD_LABELS: [LocaleCode, RegExp][] = [
  ['en', /\benglish\b|🇬🇧/],
  ['de', /\bdeutsch\b|🇩🇪/],
  ['nl', /\bniederländisch\b|dutch|🇳🇱/],
  ['pt', /\bportugiesisch\b|portuguese|🇵🇹/],
  ['hu', /\bungarisch\b|hungarian|🇭🇺/],
  ['es', /\bspanisch\b|spanish|🇪🇸/],
  ['ru', /\brussisch\b|russian|🇷🇺/],
  ['be', /\bbelarusian\b|belarusisch|беларус|🇧🇾/],
  ['fa', /\bpersian\b|farsi|persisch|فارسی|🇮🇷/],
  ['it', /\bitalienisch\b|italian|🇮🇹/],
  ['tr', /\btürkisch\b|turkish|🇹🇷/],
  ['pl', /\bpolnisch\b|polish|🇵🇱/],
]
