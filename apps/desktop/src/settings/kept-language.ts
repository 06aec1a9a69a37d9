import { readFileSync } from 'node:fs'
import path from 'node:path'
import { app } from '@brondal/shell/app.ts'
import { setAppLocale, setAppLocaleFromSystem, subscribeAppLocale } from '../i18n/app-locale.ts'
import { saveJson } from './save-json.ts'

const file = () => path.join(app.getPath('userData'), 'settings/language.json')

/** Only the pages know what people have chosen, and people read something before there are any, or after a crash. */
export function keepLanguage(): void {
  subscribeAppLocale((language) => {
    saveJson(file(), { language }).catch((error) => console.warn('[crash] language not kept:', error))
  })
}

/** Answers what puts it in force. */
export function readKeptLanguage(): () => Promise<unknown> {
  try {
    const { language } = JSON.parse(readFileSync(file(), 'utf8'))
    return () => setAppLocale(String(language))
  } catch {
    return () => setAppLocaleFromSystem(app.getLocale())
  }
}
