import { randomBytes } from 'node:crypto'
import { expect, test } from 'vitest'
import { createOpener, createSealer, HEAD_BYTES, Kind, MOST_BYTES } from './seal.ts'

function twoEnds() {
  const [id, there, back] = [randomBytes(8), randomBytes(32), randomBytes(32)]
  const sealer = createSealer({ id, sealKey: there, openKey: back })
  const seal = (text: string) => {
    const datagram = Buffer.alloc(MOST_BYTES)
    const bytes = sealer.seal(datagram, Kind.voice, datagram.write(text, HEAD_BYTES))
    return datagram.subarray(0, bytes)
  }
  const open = createOpener({ id, sealKey: back, openKey: there })
  return { seal, read: (datagram: Buffer) => open(Buffer.from(datagram))?.body.toString() }
}

test('a datagram is read once, however late it comes, and never by guess', () => {
  const { seal, read } = twoEnds()
  const datagrams = Array.from({ length: 1100 }, (_, number) => seal(`word ${number}`))
  expect(read(datagrams[2]!)).toBe('word 2')
  expect(read(datagrams[0]!)).toBe('word 0')
  expect(read(datagrams[2]!)).toBeUndefined()
  expect(read(datagrams[1099]!)).toBe('word 1099')
  expect(read(datagrams[76]!)).toBe('word 76')
  // It may have been read before: nobody remembers so much.
  expect(read(datagrams[75]!)).toBeUndefined()
  expect(datagrams[1]!.includes('word')).toBe(false)
})

test.each([
  { what: 'its kind', change: (datagram: Buffer) => void datagram.writeUInt8(Kind.report, 0) },
  { what: 'its number', change: (datagram: Buffer) => void datagram.writeUInt8(9, HEAD_BYTES - 1) },
  {
    what: 'its text',
    change: (datagram: Buffer) => void datagram.writeUInt8(datagram[HEAD_BYTES]! ^ 1, HEAD_BYTES),
  },
  { what: 'nothing, but it is cut off', change: (datagram: Buffer) => datagram.subarray(0, 20) },
])('a datagram counts for nothing when somebody changed $what', ({ change }) => {
  const { seal, read } = twoEnds()
  const datagram = seal('hello')
  const changed = Buffer.from(datagram)
  expect(read(change(changed) ?? changed)).toBeUndefined()
  expect(read(datagram)).toBe('hello')
})
