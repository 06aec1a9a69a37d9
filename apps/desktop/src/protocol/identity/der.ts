import { Failure } from '../../i18n/failure.ts'

export const DER_TAGS = { INTEGER: 0x02, 'BIT STRING': 0x03, SEQUENCE: 0x30 }

export type DerCursor = { readonly bytes: Buffer; position: number }

export function encodeDerTlv(tag: number, content: Buffer): Buffer {
  return Buffer.concat([Buffer.of(tag), encodeDerLength(content.length), content])
}

function encodeDerLength(length: number): Buffer {
  if (length < 0x80) return Buffer.of(length)
  return length < 0x100 ? Buffer.of(0x81, length) : Buffer.of(0x82, length >> 8, length & 0xff)
}

/** The shortest content of an INTEGER that still reads as a positive number. */
export function encodePositiveInt(bytes: Buffer): Buffer {
  const start = bytes.findIndex((byte) => byte !== 0)
  const digits = start < 0 ? Buffer.of(0) : bytes.subarray(start)
  return digits[0]! < 0x80 ? digits : Buffer.concat([Buffer.of(0), digits])
}

export function readDerInteger(cursor: DerCursor): Buffer {
  return readDerContent(cursor, 'INTEGER')
}

/** The content of the element at the cursor. Content that runs past the end is cut short there. */
export function readDerContent(cursor: DerCursor, label: keyof typeof DER_TAGS): Buffer {
  readDerTag(cursor, label)
  const length = readDerLength(cursor)
  const start = cursor.position
  cursor.position = Math.min(start + length, cursor.bytes.length)
  return cursor.bytes.subarray(start, cursor.position)
}

export function readDerTag(cursor: DerCursor, label: keyof typeof DER_TAGS): void {
  if (cursor.bytes[cursor.position] !== DER_TAGS[label]) {
    throw new Failure('identityKey.partMissing', { part: label })
  }
  cursor.position += 1
}

export function readDerLength(cursor: DerCursor): number {
  const next = () => cursor.bytes[cursor.position++] ?? 0
  if (cursor.position >= cursor.bytes.length) return 0
  const first = next()
  if (first < 0x80) return first
  return Array.from({ length: first & 0x7f }, next).reduce((length, byte) => length * 256 + byte, 0)
}
