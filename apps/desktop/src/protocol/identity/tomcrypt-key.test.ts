import { createHash } from 'node:crypto'
import { expect, test } from 'vitest'
import { encodePositiveInt } from './der.ts'
import {
  deriveUniqueId,
  encodeTomCryptPrivateKey,
  encodeTomCryptPublicKey,
  encodeTsPrivateKey,
  parseRizArezeIdentity,
  parseTomCryptPrivateKey,
} from './tomcrypt-key.ts'

const hex = (text: string) => Buffer.from(text, 'hex')
// A published test key of the curve.
const d = hex('c9afa9d845ba75166b5c215767b1d6934e50c3db36e89b127b8a622b120f6721')
const x = hex('60fed4ba255a9d31c961eb74c6356d68c049b8923b61fa6ce669622e60f29fb6')
const y = hex('7903fe1008b8bc99a41ae9e95628bc64f2f1b20c2d7e9f5177a3c294d4462299')
const integer = (bytes: Buffer) => Buffer.concat([Buffer.of(2, bytes.length), bytes])
const key = (...parts: Buffer[]) => {
  const content = Buffer.concat(parts)
  return Buffer.concat([Buffer.of(0x30, content.length), content]).toString('base64')
}
const privateFlag = hex('03020780')
const publicFlag = hex('03020700')
const size = hex('020120')
const signed = (bytes: Buffer) => integer(Buffer.concat([Buffer.of(0), bytes]))
const privateText = key(privateFlag, size, integer(x), integer(y), signed(d))
const publicText = key(publicFlag, size, integer(x), integer(y))

test('a key has one text for its owner and one for servers', () => {
  expect(encodeTomCryptPrivateKey(d, x, y)).toBe(privateText)
  expect(encodeTomCryptPublicKey(x, y)).toBe(publicText)
  const { privateKey, publicKeyBase64 } = parseTomCryptPrivateKey(privateText)
  expect(encodeTsPrivateKey(privateKey)).toBe(privateText)
  expect(publicKeyBase64).toBe(publicText)
  expect(deriveUniqueId(privateText)).toBe(createHash('sha1').update(publicText).digest('base64'))
})

test.each([
  { bytes: '007f01', content: '7f01' },
  { bytes: '008001', content: '008001' },
  { bytes: '8001', content: '008001' },
  { bytes: '0000', content: '00' },
])('the number $bytes is written as $content', ({ bytes, content }) => {
  expect(encodePositiveInt(hex(bytes)).toString('hex')).toBe(content)
})

test.each([
  { text: 'broken into lines', key: privateText.replace(/.{20}/g, '$& \r\n') },
  { text: 'encoded twice', key: Buffer.from(privateText).toString('base64') },
  {
    text: 'with needless zeros',
    key: key(privateFlag, size, signed(x), signed(signed(y).subarray(2)), signed(d)),
  },
])('a key text $text reads the same', ({ key }) => {
  expect(parseTomCryptPrivateKey(key).publicKeyBase64).toBe(publicText)
})

test.each([
  { text: 'of nothing', key: '', reason: 'SEQUENCE erwartet' },
  { text: 'of noise', key: '%%%###', reason: 'SEQUENCE erwartet' },
  { text: 'cut off', key: 'MA==', reason: 'BIT STRING erwartet' },
  { text: 'for servers', key: publicText, reason: 'kein Private-Key-Flag' },
  {
    text: 'of another curve',
    key: key(privateFlag, hex('020130')),
    reason: 'nur P-256 unterstützt',
  },
  {
    text: 'without its scalar',
    key: key(privateFlag, size, integer(x), integer(y)),
    reason: 'privater Skalar fehlt',
  },
  {
    text: 'with an endless length',
    key: key(privateFlag, size, Buffer.concat([hex('02ff'), Buffer.alloc(20, 0xff)])),
    reason: 'INTEGER erwartet',
  },
])('a key text $text is refused', ({ key, reason }) => {
  const refusal = `TomCrypt-Schlüssel konnte nicht gelesen werden (${reason})`
  for (const parse of [parseTomCryptPrivateKey, parseRizArezeIdentity]) {
    expect(() => parse(key)).toThrow(refusal)
  }
})

test('a scalar that does not belong to its point is no key', () => {
  expect(() => parseTomCryptPrivateKey(encodeTomCryptPrivateKey(x, x, y))).toThrow()
})
