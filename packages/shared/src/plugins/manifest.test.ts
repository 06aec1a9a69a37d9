import { expect, test } from 'vitest'
import { pluginDeclaresUi } from './manifest.ts'

test.each([
  { ui: undefined, declares: false },
  { ui: {}, declares: true },
  { ui: { openable: false }, declares: false },
])('a plugin with $ui has a window: $declares', ({ ui, declares }) => {
  expect(pluginDeclaresUi({ ui })).toBe(declares)
})
