import { expect, test } from 'vitest'
import { virtualKeysOf } from './virtual-keys.ts'

test('tokens stand for the keys that Windows knows by numbers', () => {
  const ofGermanKeyboard = (character: string) => ({ ü: 186, '#': 191 })[character] ?? null
  const codes = ['a', '1', 'numpad1', 'f24', 'f25', 'ctrl', '-', 'mouse4', 'ü', '€', 'vk7'].map((token) =>
    virtualKeysOf(token, ofGermanKeyboard),
  )
  expect(codes).toEqual([[65], [49, 97], [97], [135], [], [162, 163], [109, 189], [5], [186], [], []])
})
