import type { de } from './catalogs/de.ts'
import { DEFAULT_LOCALE, isLocaleCode, LOCALE_INTL, type LocaleCode } from './locales.ts'

export type TextKey = keyof typeof de
/** The texts of one language. Those it lacks are shown in English. */
export type TranslationCatalog = { readonly [Key in TextKey]?: string }
export type Catalogs = { readonly [Code in LocaleCode]?: TranslationCatalog }
export type TextParams = Readonly<Record<string, string | number | boolean | null | undefined>>

export type Translator = {
  locale: string
  intlLocale: string
  t(key: TextKey, params?: TextParams): string
}

/** Looks texts up in the language's own catalog, then in English, then in German. An unknown language reads German. */
export function createTranslator(locale: string, catalogs: Catalogs): Translator {
  const code = isLocaleCode(locale) ? locale : DEFAULT_LOCALE
  const tables = [catalogs[code], catalogs.en, catalogs.de]
  return {
    locale,
    intlLocale: LOCALE_INTL[code],
    t(key, params) {
      for (const table of tables) {
        // An empty text is a text, too.
        const text = table && own(table, key)
        if (text !== undefined) return interpolate(text, params)
      }
      return interpolate(key, params)
    },
  }
}

/** Fills in what stands in braces. A placeholder without a value stays as it is written. */
export function interpolate(template: string, params?: TextParams): string {
  if (!params) return template
  return template.replace(/\{(\w+)\}/g, (placeholder, name) => String(own(params, name) ?? placeholder))
}

/** Keys and names may come from outside, so 'constructor' has to be as unknown as any other word. */
function own<Value>(record: Readonly<Record<string, Value>>, key: string): Value | undefined {
  return Object.hasOwn(record, key) ? record[key] : undefined
}
