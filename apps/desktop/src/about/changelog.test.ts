/*
 * Checks the order of the changelog paths alone; no file is read, so the folders need not exist.
 */
import { expect, test } from 'vitest'
import { changelogFiles } from './changelog.ts'

const places = { installRoot: '/opt/brondal', program: '/opt/brondal/bin', application: '/opt/brondal/app' }

test('a changelog in the own language wins wherever it lies, and any other is better than none', () => {
  const german = changelogFiles('linux', 'de', places)
  const last = (name: string) => german.findLastIndex((file) => file.endsWith(name))
  const first = (name: string) => german.findIndex((file) => file.endsWith(name))
  // The last path of one group before the first of the next proves that the whole group comes
  // earlier, whichever folder it names.
  expect(last('linux.de.txt')).toBeLessThan(first('linux.en.txt'))
  expect(last('linux.en.txt')).toBeLessThan(first('ChangeLog.txt'))
  expect(changelogFiles('freebsd', 'fr', places)[0]).toBe('/opt/brondal/resources/changelog/windows.en.txt')
})
