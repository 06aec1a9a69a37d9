import { expect, test, vi } from 'vitest'
import { getAppLocale, setAppLocale, setAppLocaleFromSystem, subscribeAppLocale, t } from './app-locale.ts'

test('a change of language reaches the texts and, once, its listeners', async () => {
  const heard: string[] = []
  const listener = (locale: string) => heard.push(`${locale}: ${t('tray.quit')}`)
  const stop = subscribeAppLocale(listener)
  subscribeAppLocale(listener)

  expect([getAppLocale(), t('tray.quit')]).toEqual(['de', 'Beenden'])
  expect([
    await setAppLocale('en'),
    await setAppLocale('🇬🇧 English'),
    await setAppLocaleFromSystem('de-AT'),
    // The last of two counts, whichever texts come first.
    ...(await Promise.all([setAppLocale('en'), setAppLocale('de')])),
  ]).toEqual(['en', 'en', 'de', 'de', 'de'])
  stop()
  await setAppLocale('en')
  expect(heard).toEqual(['en: Quit', 'de: Beenden'])
})

test('listeners hear of the first language, whichever it is', async () => {
  vi.resetModules()
  const fresh = await import('./app-locale.ts')
  const heard = vi.fn()
  fresh.subscribeAppLocale(heard)
  await fresh.setAppLocale('de')
  expect(heard).toHaveBeenCalledExactlyOnceWith('de')
})
