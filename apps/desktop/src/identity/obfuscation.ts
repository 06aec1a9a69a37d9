import { createHash } from 'node:crypto'

/**
 * The key with which identity files are obfuscated. It hides nothing, since every client has it, but two
 * programs read each other's files only if they have the same one.
 */
const TS_OBFUSCATION_KEY = Buffer.from(
  'df3775a490ef19653751d48698f3949fe3ee6aaee77fccffc1aa0e622b06fc68716c55f8ef78b6e26052fcfe094890c1a3d2',
)
const DIGEST_SIZE = 20

export function obfuscateTeamSpeakIdentity(privateKeyText: string): Buffer {
  const bytes = Buffer.from(privateKeyText.replace(/\s/g, ''), 'latin1')
  xorWith(bytes, TS_OBFUSCATION_KEY)
  xorWith(bytes, tailDigest(bytes))
  return bytes
}

export function deObfuscateTeamSpeakIdentity(obfuscated: string): string {
  const bytes = Buffer.from(obfuscated.replace(/\s/g, ''), 'base64')
  if (bytes.length <= DIGEST_SIZE) throw new Error('Obfuscated identity too short')
  xorWith(bytes, tailDigest(bytes))
  xorWith(bytes, TS_OBFUSCATION_KEY)
  const text = extractPrintableBase64(bytes)
  if (text === '') throw new Error('Deobfuscated identity is not valid base64')
  return text
}

/** What older programs did instead. */
export function deobfuscateLegacyPosSub(bytes: Buffer): Buffer {
  let sum = 0
  return Buffer.from(
    bytes.map((byte, index) => {
      const plain = byte ^ ((index & 0xff) | sum)
      sum = (sum + plain) & 0xff
      return plain
    }),
  )
}

function extractPrintableBase64(bytes: Buffer): string {
  const [text = ''] = bytes.toString('latin1').split('\0')
  return text.replace(/[^A-Za-z0-9+/=]/g, '')
}

/** The part that the digest covers: behind the bytes that it changes, up to the first zero byte. */
function hashTailBytes(bytes: Buffer): Buffer {
  const tail = bytes.subarray(DIGEST_SIZE)
  const end = tail.indexOf(0)
  return end < 0 ? tail : tail.subarray(0, end)
}

function tailDigest(bytes: Buffer): Buffer {
  return createHash('sha1').update(hashTailBytes(bytes)).digest()
}

function xorWith(bytes: Buffer, key: Buffer): void {
  for (let index = 0; index < Math.min(bytes.length, key.length); index++) bytes[index]! ^= key[index]!
}
