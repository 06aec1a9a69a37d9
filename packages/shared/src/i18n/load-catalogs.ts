import { de } from './catalogs/de.ts'
import type { LocaleCode } from './locales.ts'
import type { Catalogs } from './translator.ts'

/** The catalogs that a page needs to show this language. German is there from the start. */
export async function loadCatalogs(locale: LocaleCode): Promise<Catalogs> {
  if (locale === 'de') return { de }
  const { en } = await import('./catalogs/en.ts')
  return { de, en }
}
