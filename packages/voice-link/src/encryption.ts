import type { TLSSocket } from 'node:tls'

/**
 * Both ends agree on fresh keys for every connection (ECDHE), which keeps listeners out without a certificate
 * that someone would have to issue. The shared word is no secret: it only takes the certificate's place.
 */
export const ENCRYPTION = {
  minVersion: 'TLSv1.2',
  maxVersion: 'TLSv1.2',
  ciphers: 'ECDHE-PSK-CHACHA20-POLY1305',
  ecdhCurve: 'X25519',
} as const
export const SHARED_WORD = Buffer.from('Brondal voice link')

/**
 * A text that only the two ends of this very connection can know. The identity challenge ends with it, so a
 * server cannot pass another server's challenge on and then pose as the client that signed it.
 */
export function connectionMark(socket: TLSSocket): string {
  return socket.exportKeyingMaterial(32, 'EXPORTER-brondal-identity', Buffer.alloc(0)).toString('base64')
}
