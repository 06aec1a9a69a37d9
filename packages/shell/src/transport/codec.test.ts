import { expect, test } from 'vitest'
import { createCodec } from './codec.ts'

// The pages get it as text. What it does not hold itself would be missing there.
const { encode, decode }: ReturnType<typeof createCodec> = new Function(`return (${createCodec})()`)()
const carry = (value: unknown) => decode(Buffer.concat(encode(value)))[0]

test.each([
  { what: 'nothing at all', value: undefined },
  { what: 'undefined, null and absent fields', value: { a: undefined, b: null, list: [undefined, null, 1] } },
  { what: 'numbers that JSON does not know', value: [Number.NaN, Number.POSITIVE_INFINITY, -1.5] },
  {
    what: '64-bit integers and dates',
    value: { id: 2n ** 63n - 1n, at: new Date(1234), never: new Date(Number.NaN) },
  },
  {
    what: 'bytes of every kind',
    value: [new Uint8Array([1, 2]), new Float32Array([0.5]), new ArrayBuffer(3), new Uint8Array()],
  },
  {
    what: 'fields with the names of built-in ones',
    value: JSON.parse('{"__proto__": {"a": 1}, "constructor": "x"}'),
  },
  {
    what: 'large bytes beside small ones',
    value: [new Uint8Array(100_000).fill(7), new Uint16Array(70_000).fill(9), 'ä'],
  },
])('$what cross unchanged', ({ value }) => {
  expect(carry(value)).toStrictEqual(value)
})

test('a part of a buffer crosses without its surroundings', () => {
  const bytes = carry(Buffer.from('-frame-').subarray(1, 6)) as Uint8Array
  expect(Buffer.from(bytes.buffer).toString()).toBe('frame')
})

test('several frames in a row are told apart', () => {
  expect(decode(Buffer.concat([...encode([1n]), ...encode(undefined), ...encode('x')]))).toEqual([
    [1n],
    undefined,
    'x',
  ])
})

test('the sent value stays as it was', () => {
  const value = Object.freeze({ list: Object.freeze([1n]) })
  encode(value)
  expect(value).toEqual({ list: [1n] })
})

test.each([() => {}, new Map([[1, 2]]), new Error('x')])(
  '%s is refused instead of arriving empty',
  (value) => {
    expect(() => encode({ value })).toThrow('cannot be sent')
  },
)

test.each([
  { when: 'it changes what all objects share', head: [[{}], [[[0, '__proto__', 'polluted'], 'Date', 1]]] },
  { when: 'it asks for more bytes than it brings', head: [[null], [[[0], 'Uint8Array', 9]]] },
  { when: 'it names an unknown kind', head: [[null], [[[0], 'Function', 0]]] },
])('a frame is refused when $when', ({ head }) => {
  const json = Buffer.from(JSON.stringify(head))
  const lengths = Buffer.alloc(8)
  lengths.writeUInt32BE(8 + json.length, 0)
  lengths.writeUInt32BE(json.length, 4)
  expect(() => decode(Buffer.concat([lengths, json]))).toThrow()
  expect('polluted' in {}).toBe(false)
})
