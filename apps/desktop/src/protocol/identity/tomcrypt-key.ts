import { createHash, createPrivateKey, type KeyObject } from 'node:crypto'
import { Failure } from '../../i18n/failure.ts'
import {
  DER_TAGS,
  type DerCursor,
  encodeDerTlv,
  encodePositiveInt,
  readDerContent,
  readDerInteger,
  readDerLength,
  readDerTag,
} from './der.ts'

const P256_SCALAR_SIZE = 32
const TOMCRYPT_PRIVATE_FLAG = 0x80
const TOMCRYPT_PUBLIC_FLAG = 0x00
/** Of the flag's byte only the top bit counts. */
const UNUSED_FLAG_BITS = 7

/** A P-256 key: the point's coordinates and the private scalar, each as 32 bytes. */
type TomCryptEccKey = { x: Buffer; y: Buffer; d: Buffer }

/** The text that an identity is stored as. */
export function encodeTsPrivateKey(privateKey: KeyObject): string {
  const { d, x, y } = coordinatesOf(privateKey)
  return encodeTomCryptPrivateKey(d, x, y)
}

export function encodeTomCryptPrivateKey(d: Buffer, x: Buffer, y: Buffer): string {
  return encodeKey(TOMCRYPT_PRIVATE_FLAG, [x, y, d])
}

/** The text that servers know an identity by. */
export function encodeTomCryptPublicKey(x: Buffer, y: Buffer): string {
  return encodeKey(TOMCRYPT_PUBLIC_FLAG, [x, y])
}

export function parseTomCryptPrivateKey(text: string): { privateKey: KeyObject; publicKeyBase64: string } {
  const { d, x, y } = parseTomCryptEccKey(decodeIdentityDer(text))
  const [jwkD, jwkX, jwkY] = [d, x, y].map((bytes) => bytes.toString('base64url'))
  const jwk = { kty: 'EC', crv: 'P-256', d: jwkD, x: jwkX, y: jwkY }
  return {
    privateKey: createPrivateKey({ key: jwk, format: 'jwk' }),
    publicKeyBase64: encodeTomCryptPublicKey(x, y),
  }
}

/** The same key as the server handshake wants it. */
export function parseRizArezeIdentity(text: string): { privateKey: KeyObject; publicKeyTomCrypt: string } {
  const { privateKey, publicKeyBase64 } = parseTomCryptPrivateKey(text)
  return { privateKey, publicKeyTomCrypt: publicKeyBase64 }
}

/** Some programs hand out the key text encoded once more. */
export function decodeIdentityDer(text: string): Buffer {
  const once = decodeBase64(text)
  const der = [once, decodeBase64(once.toString())].find(([first]) => first === DER_TAGS.SEQUENCE)
  if (!der) throw new Failure('identityKey.partMissing', { part: 'SEQUENCE' })
  return der
}

function parseTomCryptEccKey(bytes: Buffer): TomCryptEccKey {
  const cursor: DerCursor = { bytes, position: 0 }
  readDerTag(cursor, 'SEQUENCE')
  readDerLength(cursor)
  if (!readDerContent(cursor, 'BIT STRING').equals(flagBits(TOMCRYPT_PRIVATE_FLAG))) {
    throw new Failure('identityKey.notPrivate')
  }
  if (!readDerInteger(cursor).equals(Buffer.of(P256_SCALAR_SIZE))) {
    throw new Failure('identityKey.notP256')
  }
  const x = padScalar(readDerInteger(cursor))
  const y = padScalar(readDerInteger(cursor))
  if (cursor.position >= bytes.length) {
    throw new Failure('identityKey.noScalar')
  }
  return { x, y, d: padScalar(readDerInteger(cursor)) }
}

/** The id by which servers and other people know the identity of a stored key. */
export function deriveUniqueId(privateKeyText: string): string {
  const { publicKeyBase64 } = parseTomCryptPrivateKey(privateKeyText)
  return createHash('sha1').update(publicKeyBase64).digest('base64')
}

export function coordinatesOf(privateKey: KeyObject): TomCryptEccKey {
  const { d = '', x = '', y = '' } = privateKey.export({ format: 'jwk' })
  return {
    d: base64UrlToBuffer(d, P256_SCALAR_SIZE),
    x: base64UrlToBuffer(x, P256_SCALAR_SIZE),
    y: base64UrlToBuffer(y, P256_SCALAR_SIZE),
  }
}

function base64UrlToBuffer(text: string, size: number): Buffer {
  return padScalar(Buffer.from(text, 'base64url'), size)
}

function encodeKey(flag: number, numbers: Buffer[]): string {
  const integers = [Buffer.of(P256_SCALAR_SIZE), ...numbers].map((bytes) =>
    encodeDerTlv(DER_TAGS.INTEGER, encodePositiveInt(bytes)),
  )
  const flags = encodeDerTlv(DER_TAGS['BIT STRING'], flagBits(flag))
  return encodeDerTlv(DER_TAGS.SEQUENCE, Buffer.concat([flags, ...integers])).toString('base64')
}

const flagBits = (flag: number) => Buffer.of(UNUSED_FLAG_BITS, flag)

const decodeBase64 = (text: string) => Buffer.from(text.replace(/\s/g, ''), 'base64')

/** Numbers come without their leading zeros, or with one more for the sign. */
function padScalar(bytes: Buffer, size = P256_SCALAR_SIZE): Buffer {
  return Buffer.concat([Buffer.alloc(size), bytes]).subarray(-size)
}
