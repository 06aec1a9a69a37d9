import {
  DEFAULT_LOCALE,
  type LocaleCode,
  migrateLanguageSetting,
  resolveLocaleFromSystem,
} from '@brondal/shared/i18n/languages.ts'
import {
  loadTranslator,
  type TextKey,
  type TextParams,
  untranslated,
} from '@brondal/shared/i18n/translator.ts'
import { logSentenceAs } from './log-words.ts'

let appLocale: LocaleCode = DEFAULT_LOCALE
let translator = untranslated
const listeners = new Set<(locale: LocaleCode) => void>()

export const getAppLocale = () => appLocale
export const getIntlLocale = () => translator.intlLocale

/** A text of the main process, in the language that it has at this moment. */
export function t(key: TextKey, params?: TextParams): string {
  const text = translator.t(key, params)
  logSentenceAs(key, text, params)
  return text
}

/** Takes a language code, or a label that an older version stored. Answers once its texts are there. */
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

async function putInForce(locale: LocaleCode): Promise<LocaleCode> {
  appLocale = locale
  const loaded = await loadTranslator(locale)
  // Two changes in a row: the last one counts, whichever texts come first.
  if (appLocale !== locale) return appLocale
  // Before the first, the texts are German for us alone.
  const isNew = translator === untranslated || translator.locale !== locale
  translator = loaded
  if (isNew) for (const listener of listeners) listener(locale)
  return locale
}
