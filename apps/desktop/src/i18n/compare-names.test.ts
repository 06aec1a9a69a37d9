import { afterAll, expect, test } from 'vitest'
import { setAppLocale } from './app-locale.ts'
import { compareNames } from './compare-names.ts'

afterAll(() => setAppLocale('de'))

test('names stand where people look for them in their language', async () => {
  const sortedIn = async (locale: string) => {
    await setAppLocale(locale)
    return ['Zoë', 'içten', 'ilk', 'ırmak', 'çay', 'Cem'].sort(compareNames)
  }
  expect(await sortedIn('en')).toEqual(['çay', 'Cem', 'içten', 'ilk', 'ırmak', 'Zoë'])
  expect(await sortedIn('tr')).toEqual(['Cem', 'çay', 'ırmak', 'içten', 'ilk', 'Zoë'])
})
