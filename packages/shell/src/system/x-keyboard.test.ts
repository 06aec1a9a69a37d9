import { expect, test } from 'vitest'
import { readKeys } from './x-keyboard.ts'

const latin = (name: string) => [...name].map((letter) => letter.charCodeAt(0))
const russian = [0x6cd, 0x6ed]

test.each([
  {
    of: 'another script, with a second layout',
    number: 55,
    symbols: [...russian, ...latin('vV')],
    is: ['v'],
  },
  {
    of: 'the first layout, with another script',
    number: 56,
    symbols: [...latin('bB'), ...russian],
    is: ['b'],
  },
  { of: 'another script alone', number: 57, symbols: russian, is: ['м'] },
  { of: 'a Ukrainian layout', number: 39, symbols: [0x6a6, 0x6b6], is: ['і'] },
  { of: 'a Czech layout', number: 11, symbols: [0x1ec, 0x32], is: ['ě'] },
  // Debian 13 has it on each keyboard, and the Neo layout where others have "<".
  { of: 'the fifth level', number: 94, symbols: [0xfe11], is: ['ShiftLevel5'] },
  { of: 'newer laptops', number: 93, symbols: [0xffd5], is: ['F24'] },
  { of: 'the number pad', number: 87, symbols: [0xff9c, 0xffb1], is: ['End', '1'] },
])('a key of $of is $is', ({ number, symbols, is }) => {
  const known = readKeys(number, [symbols]).get(number)
  expect(known?.map(({ key }) => key)).toEqual(is)
})
