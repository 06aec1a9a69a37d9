import { expect, test } from 'vitest'
import { loadCatalogs } from './load-catalogs.ts'
import { migrateLanguageSetting, resolveLocaleFromSystem } from './locales.ts'
import { createTranslator, interpolate, type TextKey } from './translator.ts'

const catalogs = {
  de: { 'common.ok': 'gut', 'common.no': 'nein', 'common.yes': 'ja' },
  en: { 'common.ok': 'fine', 'common.no': 'no' },
  nl: { 'common.ok': 'goed', 'common.until': '' },
}

test.each([
  { locale: 'nl', key: 'common.ok', text: 'goed' },
  { locale: 'nl', key: 'common.no', text: 'no' },
  { locale: 'nl', key: 'common.yes', text: 'ja' },
  { locale: 'nl', key: 'common.until', text: '' },
  { locale: 'nl', key: 'gone.{name}', text: 'gone.Zoë' },
  { locale: 'pl', key: 'common.ok', text: 'fine' },
  { locale: 'xx', key: 'common.ok', text: 'gut' },
  { locale: 'constructor', key: 'common.ok', text: 'gut' },
  { locale: '__proto__', key: 'common.no', text: 'nein' },
  { locale: 'nl', key: 'constructor', text: 'constructor' },
  { locale: 'nl', key: '__proto__', text: '__proto__' },
])('$key in $locale reads "$text"', ({ locale, key, text }) => {
  expect(createTranslator(locale, catalogs).t(key as TextKey, { name: 'Zoë' })).toBe(text)
})

test('dates follow the language, and an unknown one writes them as German does', () => {
  const locales = ['nl', 'xx', 'constructor']
  expect(locales.map((locale) => createTranslator(locale, catalogs))).toMatchObject([
    { locale: 'nl', intlLocale: 'nl-NL' },
    { locale: 'xx', intlLocale: 'de-DE' },
    { locale: 'constructor', intlLocale: 'de-DE' },
  ])
})

test.each([
  { template: '{name} ({count})', params: undefined, text: '{name} ({count})' },
  { template: '{name} ({count})', params: { name: '{count} $&', count: 0 }, text: '{count} $& (0)' },
  { template: '{a} {b} {Name}', params: { a: null, b: undefined, name: 'x' }, text: '{a} {b} {Name}' },
  { template: '{{name}} { name } {größe} {}', params: { name: 'x' }, text: '{x} { name } {größe} {}' },
  { template: '{constructor} {__proto__}', params: {}, text: '{constructor} {__proto__}' },
])('"$template" becomes "$text"', ({ template, params, text }) => {
  expect(interpolate(template, params)).toBe(text)
})

test('a page gets the catalogs that its language falls back on', async () => {
  expect(Object.keys(await loadCatalogs('de'))).toEqual(['de'])
  expect(Object.keys(await loadCatalogs('en'))).toEqual(['de', 'en'])
})

test('the language of a system', () => {
  const locales = { 'pt-BR': 'pt', 'EN-gb': 'en', fa: 'fa', 'zh-CN': 'de', en_US: 'de', '': 'de' }
  expect(Object.keys(locales).map(resolveLocaleFromSystem)).toEqual(Object.values(locales))
})

test.each([
  [undefined, 'de'],
  [' nl ', 'nl'],
  ['EN', 'de'],
  ['Englisch', 'de'],
  ['Deutsch / English', 'en'],
  ['🇳🇱 Nederlands', 'nl'],
  ['Nederlands', 'de'],
  ['Italiano', 'it'],
  ['Türkisch', 'tr'],
  ['Persisch (Farsi)', 'fa'],
  ['Беларуская', 'be'],
])('the stored setting %j means %s', (setting, locale) => {
  expect(migrateLanguageSetting(setting)).toBe(locale)
})
