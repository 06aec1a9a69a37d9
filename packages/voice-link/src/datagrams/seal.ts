import type { TLSSocket } from 'node:tls'
import sodium from 'sodium-native'
import { createWindow } from './window.ts'

// A datagram: its kind (1), the id of the line (8), its number (6), and the rest sealed by ChaCha20-Poly1305.

export const Kind = { voice: 1, report: 2, word: 3, wordBack: 4, voiceAndReport: 5 } as const

/** More would be cut into pieces somewhere on the way, and each piece can get lost. */
export const MOST_BYTES = 1200
const ID_BYTES = 8
const KEY_BYTES = 32
const NUMBER_BYTES = 6
const NONCE_BYTES = 12
export const HEAD_BYTES = 1 + ID_BYTES + NUMBER_BYTES
export const SEAL_BYTES = 16

export type LineKeys = { id: Uint8Array; sealKey: Uint8Array; openKey: Uint8Array }

/** Both ends know these without a word about them: they follow from the encryption of their TCP connection. */
export function lineKeys(socket: TLSSocket, end: 'client' | 'server'): LineKeys {
  const secret = socket.exportKeyingMaterial(
    ID_BYTES + 2 * KEY_BYTES,
    'EXPORTER-brondal-datagrams',
    Buffer.alloc(0),
  )
  const id = secret.subarray(0, ID_BYTES)
  const toServer = secret.subarray(ID_BYTES, ID_BYTES + KEY_BYTES)
  const toClient = secret.subarray(ID_BYTES + KEY_BYTES)
  return end === 'client'
    ? { id, sealKey: toServer, openKey: toClient }
    : { id, sealKey: toClient, openKey: toServer }
}

/** For what is too short to be a datagram, this is no line's id. */
export function lineId(datagram: Uint8Array): string {
  return Buffer.from(datagram.buffer, datagram.byteOffset, datagram.byteLength).toString(
    'latin1',
    1,
    1 + ID_BYTES,
  )
}

/**
 * Seals a datagram in its place: its body stands behind the head already. Answers how long the whole is. Each has a
 * number of its own, since what a key has sealed twice with the same could be read by others.
 */
export function createSealer({ id, sealKey }: LineKeys) {
  const nonce = Buffer.alloc(NONCE_BYTES)
  let number = 0
  return {
    /** Of the last datagram. The first one has 1. */
    get number() {
      return number
    },
    seal(datagram: Buffer, kind: number, bodyBytes: number): number {
      number += 1
      datagram[0] = kind
      datagram.set(id, 1)
      datagram.writeUIntBE(number, 1 + ID_BYTES, NUMBER_BYTES)
      nonce.writeUIntBE(number, NONCE_BYTES - NUMBER_BYTES, NUMBER_BYTES)
      const whole = HEAD_BYTES + bodyBytes + SEAL_BYTES
      sodium.crypto_aead_chacha20poly1305_ietf_encrypt(
        datagram.subarray(HEAD_BYTES, whole),
        datagram.subarray(HEAD_BYTES, HEAD_BYTES + bodyBytes),
        datagram.subarray(0, HEAD_BYTES),
        null,
        nonce,
        sealKey,
      )
      return whole
    },
  }
}

/** Opens each datagram of the other end once, in its place, and nothing else. */
export function createOpener({ openKey }: LineKeys) {
  const nonce = Buffer.alloc(NONCE_BYTES)
  const isNew = createWindow()
  return (datagram: Buffer): { kind: number; number: number; body: Buffer } | undefined => {
    if (datagram.length < HEAD_BYTES + SEAL_BYTES) return undefined
    const head = datagram.subarray(0, HEAD_BYTES)
    const body = datagram.subarray(HEAD_BYTES, datagram.length - SEAL_BYTES)
    const number = datagram.readUIntBE(1 + ID_BYTES, NUMBER_BYTES)
    nonce.writeUIntBE(number, NONCE_BYTES - NUMBER_BYTES, NUMBER_BYTES)
    try {
      const sealed = datagram.subarray(HEAD_BYTES)
      sodium.crypto_aead_chacha20poly1305_ietf_decrypt(body, null, sealed, head, nonce, openKey)
    } catch {
      return undefined
    }
    return isNew(number) ? { kind: datagram[0]!, number, body } : undefined
  }
}
