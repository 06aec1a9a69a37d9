/*
 * Draws the language page of the settings: the language in use, and below it a button for each
 * language that has texts to load. The locale comes from useI18n and a click goes back through
 * setLocale, so the view keeps no state of its own and marks the pressed button by comparing
 * locales.
 */
import { LANGUAGES, type LocaleCode } from '@brondal/shared/i18n/languages.ts'
import { getCountryFlagUrl } from '../flags/country-flags.ts'
import { SettingsGroup, SettingsRow } from '../settings/controls.tsx'
import { useI18n } from './I18nProvider.tsx'
import './language-settings.css'

/** The country whose flag stands for a language, in the order in which people see them. */
const COUNTRIES: Record<LocaleCode, string> = {
  en: 'GB',
  nl: 'NL',
  pt: 'PT',
  hu: 'HU',
  es: 'ES',
  de: 'DE',
  ru: 'RU',
  be: 'BY',
  fa: 'IR',
  it: 'IT',
  tr: 'TR',
  pl: 'PL',
}
/**
 * The record type above demands a flag for each locale, while this list drops the locales that
 * have nothing to load. It is made once with the module, and the buttons keep the order in which
 * the table is written.
 */
const OFFERED = (Object.keys(COUNTRIES) as LocaleCode[]).filter((locale) => LANGUAGES[locale].load)

export function LanguageSettings() {
  const { t, locale, setLocale } = useI18n()
  // A system may speak a language that has no texts yet.
  const read = OFFERED.find((offered) => offered === locale) ?? 'en'
  return (
    <>
      <SettingsGroup
        title={t('settings.language.currentTitle')}
        description={t('settings.language.description')}
      >
        <SettingsRow label={t('settings.language.active')}>
          <LanguageName locale={read} />
        </SettingsRow>
      </SettingsGroup>
      <SettingsGroup title={t('settings.language.packages')}>
        {OFFERED.map((offered) => (
          <button
            key={offered}
            type="button"
            aria-pressed={offered === read}
            onClick={() => setLocale(offered)}
          >
            <LanguageName locale={offered} />
            {offered === read && <small className="muted">{t('settings.language.active')}</small>}
          </button>
        ))}
      </SettingsGroup>
    </>
  )
}

function LanguageName({ locale }: { locale: LocaleCode }) {
  const { t } = useI18n()
  return (
    <span className="language-name">
      <img src={getCountryFlagUrl(COUNTRIES[locale])} alt="" />
      {t(`settings.language.name.${locale}`)}
    </span>
  )
}
