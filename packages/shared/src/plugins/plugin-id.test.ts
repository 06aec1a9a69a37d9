import { expect, test } from 'vitest'
import { isValidPluginId } from './plugin-id.ts'

test('a plugin id is a folder name on every system', () => {
  const sound = ['a', 'my.plugin-2_x', 'console', 'lpt10', 'a'.repeat(64)]
  const unsound = ['', '-a', 'a.', 'a/b', '..', 'CON', 'com1.cfg', 'a'.repeat(65), 'ä', 'a\n', 7]
  expect([...sound, ...unsound].filter(isValidPluginId)).toEqual(sound)
})
