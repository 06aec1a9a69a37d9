import { setAppLocale } from '../i18n/app-locale.ts'

// Tests read German unless they choose another language.
await setAppLocale('de')
