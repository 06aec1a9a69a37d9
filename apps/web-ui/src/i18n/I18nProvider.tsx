import { isRtlLocale, type LocaleCode } from '@brondal/shared/i18n/languages.ts'
import type { Translator } from '@brondal/shared/i18n/translator.ts'
import { createContext, type ReactNode, useContext, useEffect, useMemo, useSyncExternalStore } from 'react'
import {
  getTranslator,
  setStoredAppLocale,
  startAppLanguageCrossWindowSync,
  subscribeAppLocale,
} from './language.ts'

type I18n = Translator & { rtl: boolean; setLocale(locale: LocaleCode): void }

const I18nContext = createContext<I18n | null>(null)

export function I18nProvider({ children }: { children: ReactNode }) {
  const translator = useSyncExternalStore(subscribeAppLocale, getTranslator)
  useEffect(startAppLanguageCrossWindowSync, [])
  const i18n = useMemo(
    () => ({ ...translator, rtl: isRtlLocale(translator.locale), setLocale: setStoredAppLocale }),
    [translator],
  )
  return <I18nContext value={i18n}>{children}</I18nContext>
}

export function useI18n(): I18n {
  const i18n = useContext(I18nContext)
  if (!i18n) throw new Error('useI18n must be used within I18nProvider')
  return i18n
}

export const useT = (): Translator['t'] => useI18n().t
