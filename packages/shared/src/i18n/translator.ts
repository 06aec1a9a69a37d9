import type { de } from './catalogs/de.ts'
import { keepDirections } from './directions.ts'
import type { LocaleCode } from './languages.ts'

/** German says which texts there are. */
export type TextKey = keyof typeof de
export type Texts = Readonly<Record<TextKey, string>>
export type TextTable = Partial<Texts>
export type TextParams = Readonly<Record<string, string | number | boolean | null | undefined>>

export type Translator = {
  locale: LocaleCode
  intlLocale: string
  t(key: TextKey, params?: TextParams): string
}

/** The first table that has a text counts. One that nobody has reads as its key. */
export function createTranslator(
  language: Pick<Translator, 'locale' | 'intlLocale'>,
  tables: readonly TextTable[],
): Translator {
  return {
    ...language,
    t(key, params) {
      for (const table of tables) {
        // An empty text is a text, too.
        const text = own(table, key)
        if (text !== undefined) return keepDirections(text, (part) => interpolate(part, params))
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
