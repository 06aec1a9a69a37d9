import {
  createPrivateKey,
  createPublicKey,
  generateKeyPairSync,
  type KeyObject,
  sign,
  verify,
} from 'node:crypto'
import { parseForumDocument } from './document.ts'

// The signed document goes to every server that people visit, so it opens nothing by itself: it names a key that only
// this login has, and a server of ours has something new signed with it.

/** The private key in the form in which it is kept. */
export function newLoginKey(): string {
  return generateKeyPairSync('ed25519').privateKey.export({ format: 'der', type: 'pkcs8' }).toString('base64')
}

/** As the document names it. */
export function publicLoginKey(loginKey: string): string {
  return createPublicKey(read(loginKey)).export({ format: 'jwk' }).x!
}

/** What somebody asks the forum to write into the document, if it can be a key. */
export function readPublicLoginKey(text: string | null): string | undefined {
  return text && /^[\w-]{43}$/.test(text) ? text : undefined
}

export function proveLogin(loginKey: string, challenge: string): string {
  return sign(null, Buffer.from(challenge), read(loginKey)).toString('base64')
}

/** The key that a document names, if any: those that older programs have asked for name none. */
export function loginKeyOf(forumData: string): string | undefined {
  const { login_key } = parseForumDocument(forumData) ?? {}
  return typeof login_key === 'string' ? readPublicLoginKey(login_key) : undefined
}

export function isLoginProven(publicKey: string, challenge: string, proof: string): boolean {
  try {
    const key = createPublicKey({ key: { kty: 'OKP', crv: 'Ed25519', x: publicKey }, format: 'jwk' })
    return verify(null, Buffer.from(challenge), key, Buffer.from(proof, 'base64'))
  } catch {
    return false
  }
}

function read(loginKey: string): KeyObject {
  return createPrivateKey({ key: Buffer.from(loginKey, 'base64'), format: 'der', type: 'pkcs8' })
}
