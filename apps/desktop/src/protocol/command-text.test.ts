import { escapeCommandValue } from '@brondal/voice-link/command-text.ts'
import { expect, test } from 'vitest'
import { formatNativeFtWire, unescapeTs } from './command-text.ts'

test.each([
  'a b|c\\d',
  'x msg=\\s -switch|cid=0 | clientkick clid=1',
  '\\\\s\\p\\\\\\',
  'tab\tline\nreturn\r\f\v\b',
  'A&B=C 😀\0é',
])('a value stays one value, whatever people type: %j', (value) => {
  const escaped = escapeCommandValue(value)
  expect(escaped).not.toMatch(/[\n\r |]/)
  expect(unescapeTs(escaped)).toBe(value)
})

test('what is written has the form that servers know', () => {
  expect(unescapeTs(String.raw`R\aD x\qy`)).toBe(String.raw`R&D x\qy`)
  expect(formatNativeFtWire('ftinitupload', { path: '/a b', cpw: '', resume: false, size: 3, x: null })).toBe(
    String.raw`ftinitupload path=\/a\sb cpw resume=0 size=3 x`,
  )
})
