import { createHash, createPublicKey, type KeyObject, verify } from 'node:crypto'

type ClaimedIdentity = { publicKeyText: string; publicKey: KeyObject }

/** Reads the text form of a P-256 public key: flags, key size, x and y. Anything else gives nothing. */
export function readPublicKey(publicKeyText: string): ClaimedIdentity | undefined {
  const [key = Buffer.alloc(0)] = readElements(Buffer.from(publicKeyText, 'base64'))
  const [flags, size, x, y] = readElements(key)
  const isPublicP256 = flags?.equals(Buffer.of(7, 0)) && size?.equals(Buffer.of(32))
  if (!isPublicP256 || !x || !y) return undefined
  try {
    const jwk = { kty: 'EC', crv: 'P-256', x: coordinate(x), y: coordinate(y) }
    return { publicKeyText, publicKey: createPublicKey({ key: jwk, format: 'jwk' }) }
  } catch {
    return undefined
  }
}

export function isProven({ publicKey }: ClaimedIdentity, challenge: string, proof: string): boolean {
  return verify('sha256', Buffer.from(challenge), publicKey, Buffer.from(proof, 'base64'))
}

export function uniqueId(publicKeyText: string): string {
  return createHash('sha1').update(publicKeyText).digest('base64')
}

/** The number of zero bits at the start of the hash, where each byte begins with its lowest bit. */
export function securityLevel(publicKeyText: string, keyOffset: string): number {
  const digest = createHash('sha1')
    .update(publicKeyText + keyOffset)
    .digest()
  const zeroBytes = digest.findIndex((byte) => byte !== 0)
  if (zeroBytes < 0) return 8 * digest.length
  const byte = digest[zeroBytes]!
  return 8 * zeroBytes + 31 - Math.clz32(byte & -byte)
}

/** The contents of the DER elements that stand one after another. None here has 256 bytes or more. */
function readElements(bytes: Buffer): Buffer[] {
  const contents: Buffer[] = []
  let rest = bytes
  while (rest.length >= 2) {
    const isLong = rest[1] === 0x81
    const start = isLong ? 3 : 2
    const end = start + (rest[isLong ? 2 : 1] ?? 0)
    contents.push(rest.subarray(start, end))
    rest = rest.subarray(end)
  }
  return contents
}

function coordinate(integer: Buffer): string {
  return Buffer.concat([Buffer.alloc(32), integer])
    .subarray(-32)
    .toString('base64url')
}
