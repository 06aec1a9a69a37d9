import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto'

const WORK: ScryptOptions = { N: 2 ** 14, r: 8, p: 5 }

/** No password has this hash. */
const NOBODYS = `${Buffer.alloc(16).toString('base64')} ${Buffer.alloc(32).toString('base64')}`

/** Salt and hash. The password itself is kept nowhere. */
export async function passwordHash(password: string): Promise<string> {
  const salt = randomBytes(16)
  return `${salt.toString('base64')} ${(await derive(password, salt)).toString('base64')}`
}

export async function passwordFits(password: string, kept = NOBODYS): Promise<boolean> {
  const [salt, hash] = kept.split(' ').map((part) => Buffer.from(part, 'base64'))
  return timingSafeEqual(await derive(password, salt!), hash!)
}

function derive(password: string, salt: Buffer): Promise<Buffer> {
  return new Promise((resolve, reject) =>
    scrypt(inOneForm(password), salt, 32, WORK, (error, key) => (error ? reject(error) : resolve(key))),
  )
}

/**
 * Keyboards write the same letter in several ways. Nobody has a name or a password of more than 1,000 signs, and with
 * thousands of accents on one letter everybody would wait for it.
 */
export const inOneForm = (text: string) => text.slice(0, 1_000).normalize('NFC')
