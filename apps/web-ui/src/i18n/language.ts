import { de } from '@brondal/shared/i18n/catalogs/de.ts'
import { loadCatalogs } from '@brondal/shared/i18n/load-catalogs.ts'
import {
  isLocaleCode,
  type LocaleCode,
  migrateLanguageSetting,
  resolveLocaleFromSystem,
} from '@brondal/shared/i18n/locales.ts'
import {
  createTranslator,
  type TextKey,
  type TextParams,
  type Translator,
} from '@brondal/shared/i18n/translator.ts'
import { brondalInvoke, brondalOn, isBrondalAvailable } from '../bridge/brondal.ts'
import { readStored, writeStored } from '../storage/stored.ts'

export const LANGUAGE_KEY = 'brondal.settings.application.language'
const BRIDGE_RETRY_MS = 50

let translator: Translator = createTranslator('de', { de })
let wanted: LocaleCode = 'de'
const listeners = new Set<(locale: LocaleCode) => void>()

/** For code outside of views. Views take `useT`, which draws them again in a new language. */
export const t = (key: TextKey, params?: TextParams): string => translator.t(key, params)
export const getIntlLocale = (): string => translator.intlLocale
export const getTranslator = (): Translator => translator

export const isRtlLocale = (locale: string): boolean => locale === 'fa'

export const getStoredAppLocale = (): LocaleCode => migrateLanguageSetting(readStored(LANGUAGE_KEY))

/** Shows this window in a language, as soon as its texts are there. */
export async function showLanguage(locale: LocaleCode): Promise<void> {
  wanted = locale
  const catalogs = locale === 'de' ? { de } : await loadCatalogs(locale)
  // Two changes in a row: only the last one is shown, whichever texts come first.
  if (wanted !== locale) return
  translator = createTranslator(locale, catalogs)
  applyDocumentLocale(locale)
  for (const listener of listeners) listener(locale)
}

export function subscribeAppLocale(listener: (locale: LocaleCode) => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

export function applyDocumentLocale(locale: LocaleCode): void {
  const root = document.documentElement
  root.lang = locale
  root.dir = isRtlLocale(locale) ? 'rtl' : 'ltr'
  root.dataset.locale = locale
}

/** The user's choice: it reaches this window, the main process and, through both, all other windows. */
export function setStoredAppLocale(locale: LocaleCode): void {
  if (!isLocaleCode(locale)) return
  const isNew = readStored(LANGUAGE_KEY) !== locale
  if (isNew) writeStored(LANGUAGE_KEY, locale)
  showLanguage(locale)
  if (isNew) syncApplicationLanguageToMain(locale).catch(() => {})
}

/** A change that came from elsewhere. It is never reported back, so it cannot travel in a circle. */
export function applyAppLocaleFromExternal(language: string, persist = true): void {
  const locale = migrateLanguageSetting(language)
  if (persist && readStored(LANGUAGE_KEY) !== locale) writeStored(LANGUAGE_KEY, locale)
  showLanguage(locale)
}

export async function syncApplicationLanguageToMain(language: string): Promise<void> {
  if (!isBrondalAvailable()) return
  await brondalInvoke('app.setLanguage', { language: migrateLanguageSetting(language) })
}

/** Follows the language that other windows and the main process choose. */
export function startAppLanguageCrossWindowSync(): () => void {
  const closing = new AbortController()
  window.addEventListener(
    'storage',
    ({ key, newValue }) => {
      if (key === LANGUAGE_KEY && newValue !== null) applyAppLocaleFromExternal(newValue, false)
    },
    { signal: closing.signal },
  )

  let retry: ReturnType<typeof setTimeout> | undefined
  let unsubscribe = () => {}
  function followMain() {
    if (!isBrondalAvailable()) {
      retry = setTimeout(followMain, BRIDGE_RETRY_MS)
      return
    }
    unsubscribe = brondalOn('app.languageChanged', ({ language }) => {
      if (language) applyAppLocaleFromExternal(language)
    })
  }
  followMain()

  return () => {
    closing.abort()
    clearTimeout(retry)
    unsubscribe()
  }
}

/** The main window's first language: the stored one, else the system's. The main process learns it at each start. */
export async function bootstrapAppLanguage(): Promise<LocaleCode> {
  const stored = readStored(LANGUAGE_KEY)
  const locale = stored ? migrateLanguageSetting(stored) : resolveLocaleFromSystem(await systemLocale())
  if (stored !== locale) writeStored(LANGUAGE_KEY, locale)
  await showLanguage(locale)
  await syncApplicationLanguageToMain(locale)
  return locale
}

async function systemLocale(): Promise<string> {
  const ofPage = navigator.language || 'de-DE'
  if (!isBrondalAvailable()) return ofPage
  return brondalInvoke('app.getSystemLocale').then(
    (locale) => locale || 'de-DE',
    () => ofPage,
  )
}
