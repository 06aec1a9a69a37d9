import { expect, test } from 'vitest'
import { captureBinding, captureMouseBinding, eventKeyTokens, mouseEventMatches } from './capture.ts'

const free = { ctrlKey: false, altKey: false, shiftKey: false, metaKey: false }
const ctrl = { ...free, ctrlKey: true }
const shift = { ...free, shiftKey: true }

test.each([
  { press: { ...ctrl, key: 'Control', code: 'ControlRight' }, binding: 'ctrlright' },
  { press: { ...ctrl, altKey: true, key: 'Control', code: 'ControlLeft' }, binding: 'ctrl+alt' },
  { press: { ...free, metaKey: true, key: 'Meta', code: 'MetaLeft' }, binding: 'ctrl' },
  { press: { ...ctrl, shiftKey: true, key: 'D', code: 'KeyD' }, binding: 'ctrl+shift+d' },
  { press: { ...shift, key: '_', code: 'Minus' }, binding: 'shift+-' },
  { press: { ...free, key: '-', code: 'NumpadSubtract' }, binding: '-' },
  { press: { ...free, key: ' ', code: 'Space' }, binding: 'space' },
  { press: { ...free, key: 'ArrowUp', code: 'ArrowUp' }, binding: 'arrowup' },
  { press: { ...ctrl, key: 'м', code: 'KeyV' }, binding: 'ctrl+v' },
  { press: { ...free, key: 'ж', code: 'Semicolon' }, binding: 'ж' },
  { press: { ...free, key: 'µ', code: 'KeyM' }, binding: 'µ' },
  { press: { ...free, key: '\0', code: 'F19' }, binding: 'f19' },
  { press: { ...free, key: 'Alphanumeric', code: 'CapsLock' }, binding: 'capslock' },
  { press: { ...free, key: 'Dead', code: 'Equal' }, binding: '' },
  { press: { ...ctrl, key: '+', code: 'NumpadAdd' }, binding: '' },
])('pressing $press.code gives "$binding"', ({ press, binding }) => {
  expect(captureBinding(press)).toBe(binding)
})

test('mouse buttons are bound with their modifiers in one order, but never the left and right one', () => {
  expect([0, 1, 2, 3, 4].map((button) => captureMouseBinding({ ...ctrl, button }))).toEqual([
    '',
    'ctrl+mouse3',
    '',
    'ctrl+mouse4',
    'ctrl+mouse5',
  ])
  const press = { ...ctrl, shiftKey: true, button: 3 }
  expect(
    ['Ctrl+Shift+Mouse4', 'shift+ctrl+mouse4'].map((binding) => mouseEventMatches(binding, press)),
  ).toEqual([true, false])
})

test('a held key counts by its letter, and by its place where that has no other', () => {
  expect([...eventKeyTokens({ key: 'z', code: 'KeyY' })]).toEqual(['z'])
  expect([...eventKeyTokens({ key: 'н', code: 'KeyY' })]).toEqual(['н', 'y'])
  expect([...eventKeyTokens({ key: 'Shift', code: 'ShiftLeft' })]).toEqual([])
})
