import { constants, verify } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'

/** What the forum signs with now. */
const FORUM_PUBLIC_KEY_BRD = `-----BEGIN PUBLIC KEY-----
MIIBIjANBgkqhkiG9w0BAQEFAAOCAQ8AMIIBCgKCAQEAzzzAHDCzKJBIp4Nj+JsH
Oonsc8jpo8dOMeevOUTXNflZ9VGJF4HvjJQ0x70miIRmW7cee1fN0ZqpNPkD8HnC
z5IcOE86CdqT6OJ9fgQdIPVhgmelSBuzEX4Z3Xi/LPANlnrbdlr+F5Bdj1CDxe8Z
FZPHQSDMHtSuqGSfRIn1mcw3rJgRcbRus78gLFL4s4xzrTOPF6ECzu9//gnUZehq
cx+FRXbXUeNQsKQUAmrT4zhmtJzFT0BrEVg2dNVxaa27xN7kQfTNe/fR6G4J0dUV
Z945mMXsrnpFY5ey5w49n9QxBy4sdV8r3c+9sMWrwEW/A/Dz4T2279FSluwg5ejM
8QIDAQAB
-----END PUBLIC KEY-----`

/** What it signed with before. */
const FORUM_PUBLIC_KEY_LEGACY = `-----BEGIN PUBLIC KEY-----
MIIBIjANBgkqhkiG9w0BAQEFAAOCAQ8AMIIBCgKCAQEA4LbGbzX1Xdy0YJDPfdsG
1YqdkrQQlIM7+Hgmvr2gCWC90NmbWiQUR/SXSFoQ3E7A8vORJEW4C2j/zQW/cTuZ
n76xPuzy+jxp+TESdmX8UTiXiQPTE2G97QqT67vve8SPzZyL/ks/2Ym5rtvdnYQh
MJhHqk+TSYk7H2Ok6Nie3JC9ODbu7+VwiI/S0BP6NC7rkTJrpjmVjtWV81/jnfJP
kWndJ31yVRxZuZmjq559kY0VnpfuUelK5VbMSDdrpktckw6Gp8LX6vCkNjULSstd
e8sYFzvQAlDb+UvjSbbIuEQIMfjxJZ/EfyEdqWMYFuqP5N0nvHQ+7oxoEQUsc9DV
cQIDAQAB
-----END PUBLIC KEY-----`

const FORUM_PUBLIC_KEYS = [FORUM_PUBLIC_KEY_BRD, FORUM_PUBLIC_KEY_LEGACY]

/** The community server of a checkout leaves the public half of its key here. */
export const PUBLIC_KEY_FILE = join(import.meta.dirname, '../public-key.pem')

let keysOfThisProcess: string[] | undefined

/** Whose signature counts, the likeliest first. */
function loadPublicKeys(): string[] {
  if (keysOfThisProcess) return keysOfThisProcess
  const script = dirname(process.argv[1] ?? '')
  // An installed application lies in its resources folder.
  const files = ['../..', '..', '.'].map((folder) => join(script, folder, 'public-key.pem'))
  const [found = []] = [...files, PUBLIC_KEY_FILE].map(keysIn).filter((keys) => keys.length > 0)
  const keys = [...new Map([...found, ...FORUM_PUBLIC_KEYS].map((key) => [bodyOf(key), key])).values()]
  // The first community server of a checkout may still be making its key.
  if (found.length > 0) keysOfThisProcess = keys
  return keys
}

/** Whether the forum has signed exactly this text. */
export function verifyForumSignature(payload: string, signatureBase64: string): boolean {
  const signature = Buffer.from(signatureBase64, 'base64')
  return loadPublicKeys().some((key) => {
    try {
      return verify('sha256', Buffer.from(payload), { key, padding: constants.RSA_PKCS1_PADDING }, signature)
    } catch {
      return false
    }
  })
}

function keysIn(file: string): string[] {
  try {
    return readFileSync(file, 'utf8').match(/-----BEGIN PUBLIC KEY-----[^-]+-----END PUBLIC KEY-----/g) ?? []
  } catch {
    return []
  }
}

function bodyOf(key: string): string {
  return key.replace(/-----[A-Z ]+-----|\s/g, '')
}
