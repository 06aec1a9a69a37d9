/*
 * Shows the current language and a button for each language on offer. A click hands the locale to
 * setLocale of the i18n context, and the locale that comes back from there decides which button is
 * marked, so no state is kept here.
 */
import { LANGUAGES, LOCALES, type LocaleCode } from '@brondal/shared/i18n/languages.ts'
import { SettingsGroup, SettingsRow } from '../controls/controls.tsx'
import { getCountryFlagUrl } from '../flags/country-flags.ts'
import { useI18n } from '../i18n/I18nProvider.tsx'
import './language-settings.css'

export function LanguageSettings() {
  const { t, locale, setLocale } = useI18n()
  // Both aria-pressed and the small note follow from comparing each offered locale with the
  // current one, so the two marks cannot disagree.
  return (
    <>
      <SettingsGroup
        title={t('settings.language.currentTitle')}
        description={t('settings.language.description')}
      >
        <SettingsRow label={t('settings.language.active')}>
          <LanguageName locale={locale} />
        </SettingsRow>
      </SettingsGroup>
      <SettingsGroup title={t('settings.language.packages')}>
        {LOCALES.map((offered) => (
          <button
            key={offered}
            type="button"
            aria-pressed={offered === locale}
            onClick={() => setLocale(offered)}
          >
            <LanguageName locale={offered} />
            {offered === locale && <small className="muted">{t('settings.language.active')}</small>}
          </button>
        ))}
      </SettingsGroup>
    </>
  )
}

/**
 * The table gives a translation key, not a finished name, so languages are named in the language
 * of the interface. The flag has an empty alt text because the name stands beside it.
 */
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
