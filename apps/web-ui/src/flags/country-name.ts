import { getIntlLocale } from '../i18n/language.ts'

/** By language. Chromium takes a while to make one. */
const regionNames = new Map<string, Intl.DisplayNames>()

/** The name of the country that a two-letter code stands for. Any other text is shown as it is. */
export function formatCountry(country: string): string {
  if (!/^[a-z]{2}$/i.test(country)) return country
  const locale = getIntlLocale()
  const names = regionNames.get(locale) ?? new Intl.DisplayNames(locale, { type: 'region' })
  regionNames.set(locale, names)
  return names.of(country.toUpperCase()) ?? country
}
