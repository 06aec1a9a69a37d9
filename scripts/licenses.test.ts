import { expect, test } from 'vitest'
import { findLicenses } from './licenses.ts'

test('whatever a client brings along brings its license: its program, what runs, and what the pages are built from', () => {
  const licenses = findLicenses()
  expect(licenses.filter(({ text }) => !text)).toEqual([])
  const textOf = (wanted: RegExp) => licenses.find(({ name }) => wanted.test(name))?.text
  expect(textOf(/^Node\.js$/)).toContain('OpenSSL')
  expect(textOf(/libvips/)).toMatch(/GNU LESSER.+cairo.+Mozilla Public License/is)
  expect(textOf(/^react-dom$/)).toContain('Meta')
  expect(textOf(/^opus$/)).toContain('Xiph')
})
