import { expect, test } from 'vitest'
import { lookOf, mistakenFor } from './look-alikes.ts'

test.each([
  { how: 'a letter of another script', names: ['Ada', '\u0410da', '\u0391da', '\u0410\u0501\u0430'] },
  { how: 'an accent on one', names: ['Zo\u00eb', 'Zo\u0451', 'Zoe\u0308'] },
  { how: 'letters of another width or style', names: ['Ada', '\uff21\uff44\uff41', '\u{1d400}da'] },
  {
    how: 'signs that nobody sees',
    names: ['Mia', 'M\u200bia', 'Mia\u3164', 'M\u00adi\u0307a', '\u2800Mia ', '\ufeffMia\ufffc'],
  },
  { how: 'capital I and small L', names: ['Alice', 'AIice'] },
  { how: 'two letters that run together', names: ['Tom', 'Torn'] },
  {
    how: 'brackets that contacts have, or that lines leave out',
    names: ['Ada', '[Ada] Ada', '【Ada】Ada', '[Ada]'],
  },
  { how: 'letters of a rare script alone', names: ['ADA', '\ua4ee\ua4d3\ua4ee', 'ᗩᗪᗩ'] },
])('a name looks the same with $how', ({ names }) => {
  expect(new Set(names.map(lookOf)).size).toBe(1)
})

test('names that can be told apart stay apart', () => {
  const names = ['Ada', 'ada', '\u00c4da', 'Adam', 'Ada1', 'Ilse', 'Lise', '\u0412\u043e\u0432\u0430', 'Boba']
  const tags = ['[ABC] Ada', '[AB] Ada', '(ABC) Ada', '【ABC】Ada', 'Ada [ABC]', '[Ada] Eve', '(Ada)', '[]']
  expect(new Set([...names, ...tags].map(lookOf)).size).toBe(names.length + tags.length)
  expect(lookOf(' \u200b\u2800')).toBe('')
})

test.each([
  { name: '𐌀da', fits: ['Ada', 'Äda', 'Ida'], not: ['Adam', 'Eva', 'A da'] },
  { name: 'Adⲁ Lᛟve', fits: ['Ada Love'], not: ['Ada', 'Adⲁ Lᛟve', 'Adⲁ Lᚠve'] },
  { name: 'Be𐌓nd', fits: ['Bernd'], not: ['Bert'] },
  { name: 'To𐌌', fits: ['Tom'], not: ['Toni'] },
])('among other letters, those of "$name" that hardly anybody knows pass for any', ({ name, fits, not }) => {
  const isMistaken = mistakenFor(lookOf(name))!
  expect([...fits, ...not].filter((other) => isMistaken(lookOf(other)))).toEqual(fits)
})

test('names in letters of one script pass for no others, however rare it is', () => {
  const names = ['ᎠᏂᏴᏫᏯ', 'ᐃᓄᒃ', 'ⵜⴰⵎⴰⵣⵉⵖⵜ', 'अदा7', 'DJ Вова', '山田タロー', '꧁༒Ada༒꧂', '𝓐𝓭𝓪🎮', 'ᗪᗩᖇK ᗯOᒪᖴ']
  for (const name of names) {
    expect(lookOf(name), name).not.toBe('')
    expect(mistakenFor(lookOf(name)), name).toBeUndefined()
  }
})
