import { type KeyLike, sign, verify } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { app } from '@brondal/shell/app.ts'
import type { Version } from '../application/version.ts'

/** A package, as the maker vouches for it. */
export type SignedPackage = { version: Version; platform: string; arch: string; sha256: string }

/** Beside the package of the application, as `scripts/package.ts` has put it there. */
export const MAKER_KEY_FILE = 'update-key.pem'

/**
 * Whose packages this client installs. The checksum comes from the same server as the package, so it finds damaged
 * downloads, and no foreign ones. A client that was built without a key goes by the checksum alone.
 */
export function loadMakerKey(appPath = app.getAppPath()): string | undefined {
  try {
    return readFileSync(join(appPath, MAKER_KEY_FILE), 'utf8')
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
    throw error
  }
}

export function isSignedBy(makerKey: KeyLike, update: SignedPackage, signature = ''): boolean {
  return verify(null, signedWords(update), makerKey, Buffer.from(signature, 'base64'))
}

export function signPackage(privateKey: KeyLike, update: SignedPackage): string {
  return sign(null, signedWords(update), privateKey).toString('base64')
}

/** With its build time: an older build must not pass for a newer one. */
function signedWords({ version, platform, arch, sha256 }: SignedPackage): Buffer {
  return Buffer.from(['update', platform, arch, version.toString(true), sha256].join('\n'))
}
