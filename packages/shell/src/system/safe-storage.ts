import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { fetchSecretKey, type SecretKey } from './secret-key.ts'

/** Marks what this store has written. */
const FORM = Buffer.from([1])
const NONCE_BYTES = 12
const TAG_BYTES = 16

let key: SecretKey = 'unavailable'
let fetching: Promise<void> | undefined

/** Texts encrypted with a key that only this user of this computer can read. */
export const safeStorage = {
  /** Gets the key from the system's secret store, once. Everything else here answers at once, from then on. */
  ready(application: string): Promise<void> {
    fetching ??= fetchSecretKey(application).then((fetched) => {
      key = fetched
    })
    return fetching
  },

  isEncryptionAvailable: () => Buffer.isBuffer(key),

  /** The store holds a key but does not give it now: stored values cannot be read, and must be kept. */
  isLocked: () => key === 'locked',

  encryptString(text: string): Buffer {
    const nonce = randomBytes(NONCE_BYTES)
    const cipher = createCipheriv('aes-256-gcm', currentKey(), nonce)
    const encrypted = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
    return Buffer.concat([FORM, nonce, cipher.getAuthTag(), encrypted])
  },

  /** Throws when the text was changed or written with another key. */
  decryptString(encrypted: Buffer): string {
    if (!encrypted.subarray(0, 1).equals(FORM)) throw new Error('This was not written by the secret store.')
    const textStart = 1 + NONCE_BYTES + TAG_BYTES
    const nonce = encrypted.subarray(1, 1 + NONCE_BYTES)
    const decipher = createDecipheriv('aes-256-gcm', currentKey(), nonce, { authTagLength: TAG_BYTES })
    decipher.setAuthTag(encrypted.subarray(1 + NONCE_BYTES, textStart))
    return Buffer.concat([decipher.update(encrypted.subarray(textStart)), decipher.final()]).toString('utf8')
  },
}

function currentKey(): Buffer {
  if (Buffer.isBuffer(key)) return key
  throw new Error(key === 'locked' ? 'The secret store is locked.' : 'There is no secret store.')
}
