import {
  DEFAULT_LOCALE,
  isLocaleCode,
  isRtlLocale,
  type LocaleCode,
  migrateLanguageSetting,
} from '@brondal/shared/i18n/languages.ts'
import {
  loadTranslator,
  type TextKey,
  type TextParams,
  type Translator,
  untranslated,
} from '@brondal/shared/i18n/translator.ts'
import { brondalInvoke, brondalOn, isBrondalAvailable } from '../bridge/brondal.ts'
import { onSetting, readSetting, writeSetting } from '../settings/settings.ts'

const SETTING = 'brondal.settings.application.language'
const BRIDGE_RETRY_MS = 50

let translator: Translator = untranslated
let wanted: LocaleCode = DEFAULT_LOCALE
const listeners = new Set<(locale: LocaleCode) => void>()

/** For code outside of views. Views take `useT`, which draws them again in a new language. */
export const t = (key: TextKey, params?: TextParams): string => translator.t(key, params)
export const getIntlLocale = (): string => translator.intlLocale
export const getTranslator = (): Translator => translator

/** What people have chosen, or else the system's. */
export const getStoredAppLocale = (): LocaleCode =>
  readSetting(SETTING) ?? window.brondal?.language ?? DEFAULT_LOCALE

/** Shows this window in a language, as soon as its texts are there. */
export async function showLanguage(locale: LocaleCode): Promise<void> {
  wanted = locale
  const loaded = await loadTranslator(locale)
  // Two changes in a row: only the last one is shown, whichever texts come first.
  if (wanted !== locale) return
  translator = loaded
  applyDocumentLocale(locale)
  for (const listener of listeners) listener(locale)
}

export function subscribeAppLocale(listener: (locale: LocaleCode) => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

function applyDocumentLocale(locale: LocaleCode): void {
  const root = document.documentElement
  root.lang = locale
  root.dir = isRtlLocale(locale) ? 'rtl' : 'ltr'
  root.dataset.locale = locale
}

/** The user's choice: it reaches this window, the main process and, through both, all other windows. */
export function setStoredAppLocale(locale: LocaleCode): void {
  if (!isLocaleCode(locale)) return
  const isNew = readSetting(SETTING) !== locale
  showLanguage(locale)
  if (!isNew) return
  writeSetting(SETTING, locale)
  syncApplicationLanguageToMain(locale).catch(() => {})
}

/** A change that came from elsewhere. It is never reported back, so it cannot travel in a circle. */
function applyAppLocaleFromExternal(language: string): void {
  const locale = migrateLanguageSetting(language)
  showLanguage(locale)
  writeSetting(SETTING, locale)
}

async function syncApplicationLanguageToMain(language: string): Promise<void> {
  if (!isBrondalAvailable()) return
  await brondalInvoke('app.setLanguage', { language: migrateLanguageSetting(language) })
}

/** Follows the language that other windows and the main process choose. */
export function startAppLanguageCrossWindowSync(): () => void {
  const stopFollowing = onSetting(SETTING, () => {
    const locale = readSetting(SETTING)
    if (locale && locale !== wanted) showLanguage(locale)
  })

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
    stopFollowing()
    clearTimeout(retry)
    unsubscribe()
  }
}

/** From the main window's start on, its language is the one of all others, and of the main process. */
export async function bootstrapAppLanguage(): Promise<LocaleCode> {
  const locale = getStoredAppLocale()
  const shown = showLanguage(locale)
  writeSetting(SETTING, locale)
  await shown
  await syncApplicationLanguageToMain(locale)
  return locale
}
