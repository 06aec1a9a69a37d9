import { generateKeyPairSync, type KeyObject } from 'node:crypto'
import { findKeyOffset } from './level-search.ts'
import { computeSecurityLevel } from './security-level.ts'
import { coordinatesOf, encodeTomCryptPublicKey } from './tomcrypt-key.ts'

/** Who somebody is on servers, as this computer keeps it. */
export type StoredIdentity = {
  id: string
  name: string
  /** The key in its text form. It never leaves the main process, but for an export. */
  privateKey: string
  securityLevel: number
  /** Absent in old entries whose offset could not be found again: such an identity cannot connect. */
  keyOffset?: number
  uniqueId: string
  isDefault?: boolean
}

/** An identity at work: its key, and the offset that gives the key its security level. */
export class TsIdentity {
  readonly privateKey: KeyObject
  readonly offset: bigint

  constructor(privateKey: KeyObject, offset: bigint) {
    this.privateKey = privateKey
    this.offset = offset
  }

  publicKeyBase64(): string {
    const { x, y } = coordinatesOf(this.privateKey)
    return encodeTomCryptPublicKey(x, y)
  }

  securityLevel(): number {
    return computeSecurityLevel(this.publicKeyBase64(), this.offset)
  }
}

/** Only for low levels: it searches on the spot, and each level doubles the time. */
export function generateTsIdentity(level: number): TsIdentity {
  const { privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' })
  const offset = findKeyOffset(new TsIdentity(privateKey, 0n).publicKeyBase64(), level)!
  return new TsIdentity(privateKey, BigInt(offset))
}
