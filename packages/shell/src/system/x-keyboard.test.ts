import { expect, test } from 'vitest'
import { readKeys } from './x-keyboard.ts'

test('a letter of another script counts as what the second layout has there', () => {
  const symbolsOf = (name: string) => [...name].map((letter) => letter.charCodeAt(0))
  const russian = [0x6cd, 0x6ed]
  const keys = readKeys(55, [[...russian, ...symbolsOf('vV')], [...symbolsOf('bB'), ...russian], russian])
  expect([...keys.values()].map(({ key }) => key)).toEqual(['v', 'b'])
})
