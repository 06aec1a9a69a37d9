import { expect, test } from 'vitest'
import {
  buildCommand,
  buildCommandFromPairs,
  formatNativeFtWire,
  parseCommandString,
} from './command-text.ts'

test.each([
  { line: '', name: '', args: [{}], switches: [] },
  {
    line: '  clientlist -uid  -away ',
    name: 'clientlist',
    args: [{}],
    switches: ['uid', 'away'],
  },
  {
    line: 'ftgetfilelist path=/icons cid=0 cpw=',
    name: 'ftgetfilelist',
    args: [{ path: '/icons', cid: '0', cpw: '' }],
    switches: [],
  },
  {
    line: String.raw`tokenedit token=a\/b token_description|action_id=1|action_id=2`,
    name: 'tokenedit',
    args: [{ token: 'a/b', token_description: '' }, { action_id: '1' }, { action_id: '2' }],
    switches: [],
  },
  {
    line: String.raw`x name=R\aD odd=x\qy a=b=c|a=last a=b=c`,
    name: 'x',
    args: [{ name: 'R&D', odd: String.raw`x\qy`, a: 'b=c' }, { a: 'b=c' }],
    switches: [],
  },
])('a command line is read: $line', ({ line, ...parsed }) => {
  expect(parseCommandString(line)).toEqual(parsed)
})

test.each([
  'a b|c\\d',
  'x msg=\\s -switch|cid=0 | clientkick clid=1',
  '\\\\s\\p\\\\\\',
  'tab\tline\nreturn\r\f\v\b',
  'A&B=C 😀\0é',
])('a value stays one value, whatever people type: %j', (value) => {
  const line = buildCommand('sendtextmessage', { targetmode: '2', msg: value })
  expect(line).not.toMatch(/[\n\r]/)
  expect(parseCommandString(line)).toEqual({
    name: 'sendtextmessage',
    args: [{ targetmode: '2', msg: value }],
    switches: [],
  })
})

test('keys that objects have by nature are ordinary keys', () => {
  const { args } = parseCommandString('x __proto__=1 constructor=2')
  expect(Object.entries(args[0]!)).toEqual([
    ['__proto__', '1'],
    ['constructor', '2'],
  ])
  expect(Object.getPrototypeOf(args[0])).toBe(Object.prototype)
})

test('what is written has the form that servers know', () => {
  expect(
    buildCommandFromPairs('permadd', [
      ['permsid', 'i_a b'],
      ['permsid', ''],
    ]),
  ).toBe(String.raw`permadd permsid=i_a\sb permsid=`)
  expect(formatNativeFtWire('ftinitupload', { path: '/a b', cpw: '', resume: false, size: 3, x: null })).toBe(
    String.raw`ftinitupload path=\/a\sb cpw resume=0 size=3 x`,
  )
})
