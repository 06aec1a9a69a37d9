import { expect, test } from 'vitest'
import { lookOf } from './look-alikes.ts'

test.each([
  { how: 'a letter of another script', names: ['Ada', '\u0410da', '\u0391da', '\u0410\u0501\u0430'] },
  { how: 'an accent on one', names: ['Zo\u00eb', 'Zo\u0451', 'Zoe\u0308'] },
  { how: 'letters of another width or style', names: ['Ada', '\uff21\uff44\uff41', '\u{1d400}da'] },
  {
    how: 'signs that nobody sees',
    names: ['Mia', 'M\u200bia', 'Mia\u3164', 'M\u00adi\u0307a', '\u2800Mia '],
  },
  { how: 'capital I and small L', names: ['Alice', 'AIice'] },
  { how: 'two letters that run together', names: ['Tom', 'Torn'] },
  { how: 'letters of a rare script alone', names: ['ADA', '\ua4ee\ua4d3\ua4ee'] },
])('a name looks the same with $how', ({ names }) => {
  expect(new Set(names.map(lookOf)).size).toBe(1)
})

test('names that can be told apart stay apart', () => {
  const names = ['Ada', 'ada', '\u00c4da', 'Adam', 'Ada1', 'Ilse', 'Lise', '\u0412\u043e\u0432\u0430', 'Boba']
  expect(new Set(names.map(lookOf)).size).toBe(names.length)
  expect(lookOf(' \u200b\u2800')).toBe('')
})

test('letters of old and rare scripts pass for no others, and everybody can write their own name', () => {
  for (const imitation of ['𐌀da', 'Adⲁ', 'Ꭺda', 'DJ 𐌀da']) expect(lookOf(imitation), imitation).toBe('')
  const own = [
    'DJ Вова',
    '山田タロー',
    '김Kim',
    'أحمد',
    'ᎠᏂᏴᏫᏯ',
    'ᐃᓄᒃ Inuk',
    'ⵜⴰⵎⴰⵣⵉⵖⵜ',
    'अदा7',
    '꧁༒Ada༒꧂',
    '𝓐𝓭𝓪🎮',
  ]
  for (const name of own) expect(lookOf(name), name).not.toBe('')
})
