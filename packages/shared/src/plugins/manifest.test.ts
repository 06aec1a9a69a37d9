import { expect, test } from 'vitest'
import { isValidPluginId, pluginDeclaresUi } from './manifest.ts'

test('a plugin id is a folder name on every system', () => {
  const sound = ['a', 'my.plugin-2_x', 'console', 'lpt10', 'a'.repeat(64)]
  const unsound = ['', '-a', 'a.', 'a/b', '..', 'CON', 'com1.cfg', 'a'.repeat(65), 'ä', 'a\n', 7]
  expect([...sound, ...unsound].filter(isValidPluginId)).toEqual(sound)
})

test.each([
  { ui: undefined, declares: false },
  { ui: {}, declares: true },
  { ui: { openable: false }, declares: false },
])('a plugin with $ui has a window: $declares', ({ ui, declares }) => {
  expect(pluginDeclaresUi({ ui })).toBe(declares)
})
