import {
  createPrivateKey,
  createPublicKey,
  generateKeyPair,
  type KeyObject,
  randomUUID,
  sign,
} from 'node:crypto'
import { link, open, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { promisify } from 'node:util'
import { PUBLIC_KEY_FILE } from '@brondal/forum-trust/keys.ts'
import { readKeptFile } from '@brondal/serving/kept-file.ts'

const PRIVATE_KEY_FILE = join(import.meta.dirname, '../../private-key.pem')

/** To read it takes as long as to sign with it. */
let keyOfThisProcess: Promise<KeyObject> | undefined

/** Proves to everybody who knows the public key that this text, to the last blank, is ours. */
export async function signDocument(text: string): Promise<string> {
  return sign('sha256', Buffer.from(text), await signingKey()).toString('base64')
}

export function signingKey(): Promise<KeyObject> {
  keyOfThisProcess ??= loadPrivateKey().catch((error) => {
    keyOfThisProcess = undefined
    throw error
  })
  return keyOfThisProcess
}

/** The key of this checkout, which its first start makes. Several processes may want it at the same moment. */
async function loadPrivateKey(): Promise<KeyObject> {
  const readKey = (text: string) => createPublicKey(text) && text
  const key = (await readKeptFile(PRIVATE_KEY_FILE, readKey)) ?? (await makePrivateKey())
  const publicKey = createPublicKey(key).export({ type: 'spki', format: 'pem' }).toString()
  if ((await readIfThere(PUBLIC_KEY_FILE)) !== publicKey) {
    const whole = `${PUBLIC_KEY_FILE}.${randomUUID()}`
    await writeFile(whole, publicKey, { flush: true })
    await rename(whole, PUBLIC_KEY_FILE)
  }
  return createPrivateKey(key)
}

/** The first one to finish gives its key to all. */
async function makePrivateKey(): Promise<string> {
  const { privateKey } = await promisify(generateKeyPair)('rsa', { modulusLength: 2048 })
  const whole = `${PRIVATE_KEY_FILE}.${randomUUID()}`
  await writeFile(whole, privateKey.export({ type: 'pkcs8', format: 'pem' }), { mode: 0o600, flush: true })
  try {
    // Unlike a renamed file, a link never replaces what is there.
    await link(whole, PRIVATE_KEY_FILE)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
  } finally {
    await rm(whole)
  }
  await flushFolder(dirname(PRIVATE_KEY_FILE)).catch(() => {})
  return readFile(PRIVATE_KEY_FILE, 'utf8')
}

/** Only then does a new name outlast a power cut. Some systems cannot do it, and keep the name all the same. */
async function flushFolder(path: string): Promise<void> {
  await using folder = await open(path)
  await folder.sync()
}

async function readIfThere(file: string): Promise<string | undefined> {
  try {
    return await readFile(file, 'utf8')
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
    throw error
  }
}
