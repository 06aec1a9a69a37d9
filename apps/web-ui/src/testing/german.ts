import { showLanguage } from '../i18n/language.ts'

// Tests with a page read German unless they choose another language.
if ('document' in globalThis) await showLanguage('de')
