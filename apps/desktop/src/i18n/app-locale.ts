import { CATALOGS } from '@brondal/shared/i18n/catalogs/all.ts'
import {
  DEFAULT_LOCALE,
  type LocaleCode,
  migrateLanguageSetting,
  resolveLocaleFromSystem,
} from '@brondal/shared/i18n/locales.ts'
import { createTranslator, type TextKey, type TextParams } from '@brondal/shared/i18n/translator.ts'

let appLocale: LocaleCode = DEFAULT_LOCALE
let translator = createTranslator(appLocale, CATALOGS)
const listeners = new Set<(locale: LocaleCode) => void>()

export const getAppLocale = () => appLocale

/** A text of the main process, in the language that it has at this moment. */
export const t = (key: TextKey, params?: TextParams) => translator.t(key, params)

/** Takes a language code, or a label that an older version stored. */
export const setAppLocale = (setting: string) => putInForce(migrateLanguageSetting(setting))

export const setAppLocaleFromSystem = (systemLocale: string) =>
  putInForce(resolveLocaleFromSystem(systemLocale))

/** Hears every change of the language, until the returned function is called. */
export function subscribeAppLocale(listener: (locale: LocaleCode) => void): () => void {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}

function putInForce(locale: LocaleCode): LocaleCode {
  if (locale === appLocale) return locale
  appLocale = locale
  translator = createTranslator(locale, CATALOGS)
  for (const listener of listeners) listener(locale)
  return locale
}
