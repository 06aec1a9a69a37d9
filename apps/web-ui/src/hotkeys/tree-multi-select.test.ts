// @vitest-environment jsdom
import { afterEach, expect, test } from 'vitest'
import { saveHotkeys } from './stored.ts'
import { eventHasTreeMultiSelectModifier, installHotkeyKeyTracker } from './tree-multi-select.ts'

installHotkeyKeyTracker()
afterEach(() => {
  localStorage.clear()
  window.dispatchEvent(new Event('blur'))
})

test.each([
  { binding: undefined, held: ['AltLeft'], isHeld: true },
  { binding: undefined, held: ['AltLeft', 'ControlLeft'], isHeld: false },
  { binding: 'DEAD', held: ['AltRight'], isHeld: true },
  { binding: '', held: ['AltLeft'], isHeld: false },
  { binding: 'altright', held: ['AltRight'], isHeld: true },
  { binding: 'altright', held: ['AltLeft'], isHeld: false },
  { binding: 'ctrl+shift', held: ['ControlLeft'], isHeld: false },
  { binding: 'x', held: ['KeyX', 'ShiftLeft'], isHeld: true },
  { binding: 'x', held: ['KeyY'], isHeld: false },
])('with "$binding" bound, $held selects several people: $isHeld', ({ binding, held, isHeld }) => {
  if (binding !== undefined) saveHotkeys({ treeMultiSelect: binding })
  for (const code of held) {
    const key = code.startsWith('Key') ? code.at(-1)! : code.replace(/Left|Right/, '')
    window.dispatchEvent(new KeyboardEvent('keydown', { key, code }))
  }
  const click = new MouseEvent('click', {
    altKey: held.some((code) => code.startsWith('Alt')),
    ctrlKey: held.includes('ControlLeft'),
    shiftKey: held.includes('ShiftLeft'),
  })
  expect(eventHasTreeMultiSelectModifier(click)).toBe(isHeld)
})

test('a key counts until it is released, whatever it types by then', () => {
  saveHotkeys({ treeMultiSelect: '1' })
  const event = (type: string, key: string) =>
    window.dispatchEvent(new KeyboardEvent(type, { key, code: 'Digit1' }))
  event('keydown', '!')
  expect(eventHasTreeMultiSelectModifier()).toBe(true)
  event('keyup', '1')
  expect(eventHasTreeMultiSelectModifier()).toBe(false)
})

test('a modifier counts until a press comes without it, and AltGr is one', () => {
  const press = (modifiers: MouseEventInit) => {
    const event = new MouseEvent('pointerdown', modifiers)
    window.dispatchEvent(event)
    return eventHasTreeMultiSelectModifier(event)
  }
  window.dispatchEvent(new KeyboardEvent('keydown', { key: 'AltGraph', code: 'AltRight' }))
  expect([press({ modifierAltGraph: true }), press({})]).toEqual([true, false])
})
