import { keepDirections } from './directions.ts'
import { DEFAULT_LOCALE, LANGUAGES, type LocaleCode } from './languages.ts'
import type { Texts, TextTable } from './texts.ts'

export type TextKey = keyof Texts
export type TextParams = Readonly<Record<string, string | number | boolean | null | undefined>>

export type Translator = {
  locale: LocaleCode
  intlLocale: string
  t(key: TextKey, params?: TextParams): string
}

/**
 * The first table that has a text counts. One that nobody has reads as its key. Where "1 targets" would be wrong, the
 * table has the text for one under the key with ".one" behind it.
 */
export function createTranslator(
  language: Pick<Translator, 'locale' | 'intlLocale'>,
  tables: readonly TextTable[],
): Translator {
  return {
    ...language,
    t(key, params) {
      for (const table of tables) {
        // An empty text is a text, too.
        const text = (params?.count === 1 ? own(table, `${key}.one`) : undefined) ?? own(table, key)
        if (text !== undefined) return keepDirections(text, (part) => interpolate(part, params))
      }
      return interpolate(key, params)
    },
  }
}

/** Loads the texts of one language, with the English ones behind them where it may lack some. */
export async function loadTranslator(locale: LocaleCode): Promise<Translator> {
  const { intl, isWhole, load } = LANGUAGES[locale]
  const [own, english] = await Promise.all([
    load().catch((error: unknown) => {
      // Better in English than no window at all.
      console.error(`The texts of "${locale}" cannot be loaded`, error)
    }),
    // Every start waits for it, so it comes along with the others.
    isWhole ? undefined : LANGUAGES.en.load(),
  ])
  const tables = own && isWhole ? [own] : [own ?? {}, english ?? (await LANGUAGES.en.load())]
  const [intlLocale = 'en-US'] = Intl.DateTimeFormat.supportedLocalesOf(intl)
  return createTranslator({ locale, intlLocale }, tables)
}

/** For the moment before any texts are there: each reads as its key. */
export const untranslated = createTranslator({ locale: DEFAULT_LOCALE, intlLocale: 'de-DE' }, [])

/** Fills in what stands in braces. A placeholder without a value stays as it is written. */
export function interpolate(template: string, params?: TextParams): string {
  if (!params) return template
  return template.replace(/\{(\w+)\}/g, (placeholder, name) => String(own(params, name) ?? placeholder))
}

/** Keys and names may come from outside, so 'constructor' has to be as unknown as any other word. */
function own<Value>(record: Readonly<Record<string, Value>>, key: string): Value | undefined {
  return Object.hasOwn(record, key) ? record[key] : undefined
}
