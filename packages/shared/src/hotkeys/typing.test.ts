import { expect, test } from 'vitest'
import { isTyped, isUsedByPrograms } from './typing.ts'

const HOTKEYS = [
  ...['space', 'shift+space', 'm', 'ß', 'shift+!', 'enter', 'arrowup', 'numpaddecimal', 'ctrl+c'],
  ...['backquote', 'ctrl+arrowleft'],
  ...['ctrlright', 'shift', 'f8', 'ctrl+d', 'ctrl+shift+m', 'alt+a', 'capslock', 'mouse4'],
  'ctrl+alt+m',
]

test.each([
  { typing: 'nothing', heldBack: [] },
  { typing: 'emptyMessage', heldBack: HOTKEYS.slice(2, 11) },
  { typing: 'field', heldBack: HOTKEYS.slice(0, 11) },
  { typing: 'capture', heldBack: HOTKEYS },
] as const)('with $typing to write in, only $heldBack keep still', ({ typing, heldBack }) => {
  expect(HOTKEYS.filter((binding) => isTyped(binding, typing))).toEqual(heldBack)
})

test('a terminal writes with Ctrl or Alt as well', () => {
  const written = [...HOTKEYS.slice(0, 11), 'ctrl+d', 'ctrl+shift+m', 'alt+a']
  expect(HOTKEYS.filter(isUsedByPrograms)).toEqual(written)
})
