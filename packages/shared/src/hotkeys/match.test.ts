import { expect, test } from 'vitest'
import { captureBinding } from './capture.ts'
import { eventMatches } from './match.ts'

const free = { ctrlKey: false, altKey: false, shiftKey: false, metaKey: false }
const ctrl = { ...free, ctrlKey: true }
const shift = { ...free, shiftKey: true }

test.each([
  { press: { ...free, key: ' ', code: 'Space' }, fits: ['space', 'Leertaste'] },
  { press: { ...shift, key: ' ', code: 'Space' }, fits: ['shift+space'] },
  { press: { ...ctrl, shiftKey: true, key: 'D', code: 'KeyD' }, fits: ['ctrl+shift+d'] },
  { press: { ...free, key: 'z', code: 'KeyY' }, fits: ['z'] },
  { press: { ...free, key: 'н', code: 'KeyY' }, fits: ['y'] },
  { press: { ...free, key: '1', code: 'Numpad1' }, fits: ['1', 'numpad1'] },
  { press: { ...shift, key: '_', code: 'Minus' }, fits: ['shift+-'] },
  { press: { ...free, key: 'ß', code: 'Minus' }, fits: ['ß'] },
  { press: { ...ctrl, key: 'Control', code: 'ControlRight' }, fits: ['ctrl', 'ctrlright'] },
  {
    press: { ...ctrl, shiftKey: true, key: 'Control', code: 'ControlRight' },
    fits: ['ctrlright', 'ctrl+shift'],
  },
  { press: { ...free, key: '+', code: 'BracketRight' }, fits: [] },
])('$press.code that types "$press.key" is the key of $fits alone', ({ press, fits }) => {
  const bindings = [
    ...['space', 'Leertaste', 'shift+space', 'ctrl+shift+d', 'shift+d', 'z', 'y', '1', 'numpad1'],
    ...['shift+-', '-', 'ß', 'ctrl', 'ctrlleft', 'ctrlright', 'ctrl+shift', '+', ''],
  ]
  expect(bindings.filter((binding) => eventMatches(binding, press))).toEqual(fits)
  // What people record is what acts.
  const recorded = captureBinding(press)
  expect(recorded === '' || eventMatches(recorded, press)).toBe(true)
})

test.each([
  { code: 'KeyV', typed: ['v', 'м'] },
  { code: 'Backquote', typed: ['`', 'ё'] },
  { code: 'Digit1', typed: ['1', '۱'] },
])('$code stays the hotkey, whichever of $typed it types', ({ code, typed }) => {
  const presses = typed.map((key) => ({ ...free, key, code }))
  const acts = presses.flatMap((recorded) =>
    presses.map((press) => eventMatches(captureBinding(recorded), press)),
  )
  expect(acts).toEqual([true, true, true, true])
  // Earlier versions stored what it types.
  expect(presses.map(({ key }, at) => eventMatches(key, presses[at]!))).toEqual([true, true])
})
