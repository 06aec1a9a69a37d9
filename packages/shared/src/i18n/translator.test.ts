import { expect, test, vi } from 'vitest'
import { withoutDirections } from './directions.ts'
import { LANGUAGES, migrateLanguageSetting, resolveLocaleFromSystem } from './languages.ts'
import type { TextTable } from './texts.ts'
import { createTranslator, interpolate, loadTranslator, type TextKey } from './translator.ts'

const dutch = { 'common.ok': 'goed', 'common.until': '' }
const english = { 'common.ok': 'fine', 'common.no': 'no' }

test.each([
  { key: 'common.ok', text: 'goed' },
  { key: 'common.no', text: 'no' },
  { key: 'common.until', text: '' },
  { key: 'gone.{name}', text: 'gone.Zoë' },
  { key: 'constructor', text: 'constructor' },
  { key: '__proto__', text: '__proto__' },
])('$key in Dutch reads "$text"', ({ key, text }) => {
  expect(
    createTranslator({ locale: 'nl', intlLocale: 'nl-NL' }, [dutch, english]).t(key as TextKey, {
      name: 'Zoë',
    }),
  ).toBe(text)
})

test('one has words of its own, where the language that is read needs them', () => {
  const english = {
    'whisperLists.targetCount': '{count} targets',
    'whisperLists.targetCount.one': '1 target',
  }
  const russian = { 'whisperLists.targetCount': 'Целей: {count}' }
  const read = (tables: TextTable[]) => {
    const { t } = createTranslator({ locale: 'ru', intlLocale: 'ru-RU' }, tables)
    return [0, 1, 2, 21].map((count) => t('whisperLists.targetCount', { count }))
  }
  expect(read([english])).toEqual(['0 targets', '1 target', '2 targets', '21 targets'])
  expect(read([russian, english])).toEqual(['Целей: 0', 'Целей: 1', 'Целей: 2', 'Целей: 21'])
})

test('what a language lacks reads English, and dates are written its own way', async () => {
  const polish = await loadTranslator('pl')
  expect([polish.intlLocale, polish.t('common.cancel'), polish.t('chat.you')]).toEqual([
    'pl-PL',
    'Anuluj',
    'You',
  ])
  expect((await loadTranslator('de')).t('chat.you')).toBe('Du')
})

test('a language whose file is damaged reads English', async () => {
  vi.spyOn(LANGUAGES.de, 'load').mockRejectedValueOnce(new SyntaxError('Unexpected end of input'))
  const complaint = vi.spyOn(console, 'error').mockReturnValueOnce()
  expect((await loadTranslator('de')).t('chat.you')).toBe('You')
  expect(complaint).toHaveBeenCalledOnce()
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

test.each([
  { text: 'آستانه: {a}', a: '-12.5 dB', shown: 'آستانه: [-12.5 dB]' },
  { text: 'نرخ {a} kbit/s، بن #{b}', a: 3000, b: 5, shown: 'نرخ [3000 kbit/s]، بن [#5]' },
  { text: '{a}/{b} کاربر', a: 2, b: 64, shown: '2/64 کاربر' },
  {
    text: 'اخراج {a} به «{b}».{c}',
    a: 'Ada!',
    b: '/Lobby',
    c: ' (x)',
    shown: 'اخراج [Ada!] به «[/Lobby]». [(x)]',
  },
  {
    text: 'Ctrl/Shift+کلیک، x1.so / y2.so، {a}',
    a: '/home',
    shown: '[Ctrl/Shift]+کلیک، [x1.so / y2.so]، [/home]',
  },
  { text: 'اتصال نشد{a}', a: ': x = 1', shown: 'اتصال نشد: [x = 1]' },
  { text: '{a} has left {b}', a: 'رضا', b: 'Home (old)', shown: '[رضا] has left [Home (old)]' },
  { text: '{a} has left', a: '(Ada)', shown: '(Ada) has left' },
])('"$text" keeps the directions of its values: "$shown"', ({ text, shown, ...values }) => {
  const { t } = createTranslator({ locale: 'fa', intlLocale: 'fa-IR' }, [{ 'common.ok': text }])
  expect(t('common.ok', values)).toBe(shown.replaceAll('[', '\u2068').replaceAll(']', '\u2069'))
  expect(withoutDirections(t('common.ok', values))).toBe(interpolate(text, values))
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
