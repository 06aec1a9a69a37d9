import { getIntlLocale } from '../i18n/language.ts'

let regions = new Intl.DisplayNames('de', { type: 'region' })
let regionsLocale = 'de'

/** The name of the country that a two-letter code stands for. Any other text is shown as it is. */
export function formatCountry(country: string): string {
  if (!/^[a-z]{2}$/i.test(country)) return country
  const locale = getIntlLocale()
  if (locale !== regionsLocale) {
    regions = new Intl.DisplayNames(locale, { type: 'region' })
    regionsLocale = locale
  }
  return regions.of(country.toUpperCase()) ?? country
}
