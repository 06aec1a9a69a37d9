import { LANGUAGES, LOCALES, type LocaleCode } from '@brondal/shared/i18n/languages.ts'
import { SettingsGroup, SettingsRow } from '../controls/controls.tsx'
import { getCountryFlagUrl } from '../flags/country-flags.ts'
import { useI18n } from '../i18n/I18nProvider.tsx'
import './language-settings.css'

const OFFERED = LOCALES.filter((locale) => LANGUAGES[locale].load)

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
  const { country, name } = LANGUAGES[locale]
  return (
    <span className="language-name">
      <img src={getCountryFlagUrl(country)} alt="" />
      {t(name)}
    </span>
  )
}
