import { createHash, timingSafeEqual } from 'node:crypto'

/** Clients send passwords typed or already in this form, and the server keeps only this form. */
export function passwordHash(password: string): string {
  return password === '' || looksHashed(password) ? password : sha1(password)
}

export function passwordFits(given: string, hash: string): boolean {
  // Someone may have typed a password that looks hashed: then the kept form is what they typed.
  return hash === '' || [given, sha1(given)].some((text) => isSame(text, hash)) || isSame(given, sha1(hash))
}

function looksHashed(text: string): boolean {
  return /^[A-Za-z0-9+/]{27}=$/.test(text)
}

function sha1(text: string): string {
  return createHash('sha1').update(text).digest('base64')
}

function isSame(text: string, other: string): boolean {
  return timingSafeEqual(Buffer.from(sha1(text)), Buffer.from(sha1(other)))
}
