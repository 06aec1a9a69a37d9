import { hash } from 'node:crypto'
import { parseTomCryptPrivateKey } from './tomcrypt-key.ts'

/**
 * How many zero bits a digest begins with, where each byte begins with its lowest bit: 0x80 has seven of them,
 * 0x01 none.
 */
export function countLeadingZeroBits(bytes: Uint8Array): number {
  const zeroBytes = bytes.findIndex((byte) => byte !== 0)
  if (zeroBytes < 0) return 8 * bytes.length
  const byte = bytes[zeroBytes]!
  const lowestSetBit = byte & -byte
  return 8 * zeroBytes + Math.log2(lowestSetBit)
}

/** What a server asks of an identity, so that new ones cost some work: the level of its key at its offset. */
export function computeSecurityLevel(publicKeyText: string, keyOffset: number | bigint): number {
  return countLeadingZeroBits(hash('sha1', `${publicKeyText}${keyOffset}`, 'buffer'))
}

export function securityLevelForKey(privateKeyText: string, keyOffset: number | bigint): number {
  return computeSecurityLevel(parseTomCryptPrivateKey(privateKeyText).publicKeyBase64, keyOffset)
}
