import { expect, test } from 'vitest'
import { getAppLocale, setAppLocale, setAppLocaleFromSystem, subscribeAppLocale, t } from './app-locale.ts'

test('a change of language reaches the texts and, once, its listeners', () => {
  const heard: string[] = []
  const listener = (locale: string) => heard.push(`${locale}: ${t('tray.quit')}`)
  const stop = subscribeAppLocale(listener)
  subscribeAppLocale(listener)

  expect([getAppLocale(), t('tray.quit')]).toEqual(['de', 'Beenden'])
  expect([setAppLocale('en'), setAppLocale('🇬🇧 English'), setAppLocaleFromSystem('de-AT')]).toEqual([
    'en',
    'en',
    'de',
  ])
  stop()
  setAppLocale('en')
  expect(heard).toEqual(['en: Quit', 'de: Beenden'])
})
