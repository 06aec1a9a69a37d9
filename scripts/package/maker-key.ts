import { createPrivateKey, generateKeyPairSync, type KeyObject } from 'node:crypto'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { PRODUCT } from '@brondal/shared/product.ts'
import { getPath } from '@brondal/shell/app-paths.ts'

/** With whoever builds, not with the checkout: clients that are out there take no packages signed with another key. */
export const makerKeyFile = () =>
  process.env.BRONDAL_UPDATE_KEY?.trim() ||
  join(
    getPath('appData', () => PRODUCT.name),
    'Brondal 2 maker/update-key.pem',
  )

/** The key that signs packages. The first one makes it. */
export function loadOrMakeMakerKey(file = makerKeyFile()): KeyObject {
  try {
    return createPrivateKey(readFileSync(file))
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException
    if (code !== 'ENOENT')
      throw new Error(
        `${file} cannot be read: ${message}. Put a copy in its place: clients take updates of no other key.`,
      )
  }
  const { privateKey } = generateKeyPairSync('ed25519')
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 })
  writeFileSync(file, privateKey.export({ type: 'pkcs8', format: 'pem' }), { mode: 0o600, flag: 'wx' })
  return privateKey
}
