import { createPublicKey, type KeyObject } from 'node:crypto'
import { cp, mkdir, writeFile } from 'node:fs/promises'
import { join, relative } from 'node:path'
import { signDocument } from '@brondal/community-server/accounts/signing-key.ts'
import { COMMUNITY_URL_FILE } from '@brondal/forum-trust/community-url.ts'
import type { AppInfo } from '../../apps/desktop/src/application/build-stamp.ts'
import { MAKER_KEY_FILE } from '../../apps/desktop/src/updates/maker-signature.ts'
import { copyApplication } from './application.ts'
import { writeProgram } from './program.ts'

const ROOT = join(import.meta.dirname, '../..')
const [FOLDER, PROGRAM] =
  process.platform === 'win32' ? ['win-unpacked', 'Brondal 2.exe'] : ['linux-unpacked', 'brondal2']

/** The client in a package, as people put it anywhere. */
export const clientIn = (folder: string) => join(folder, FOLDER)
export const programIn = (client: string) => join(client, PROGRAM)

export type Maker = {
  /** Clients take updates that are signed with it. */
  makerKey: KeyObject
  /** Empty for none. */
  communityUrl: string
}

/** Says which community server the client uses. */
export const communityFileIn = (client: string) =>
  join(client, 'resources/app', relative(ROOT, COMMUNITY_URL_FILE))

/** Fills a folder with what a package holds, except for the stamp. */
export async function buildClient(folder: string, { makerKey, communityUrl }: Maker): Promise<void> {
  // The first one makes the key of this checkout, whose public half goes with the client.
  await signDocument('')
  const client = clientIn(folder)
  const resources = join(client, 'resources')
  await mkdir(resources, { recursive: true })
  await Promise.all([writeProgram(programIn(client)), copyApplication(resources)])
  const publicKey = createPublicKey(makerKey).export({ type: 'spki', format: 'pem' })
  await writeFile(join(resources, 'app', MAKER_KEY_FILE), publicKey)
  await writeFile(communityFileIn(client), communityUrl)
}

/** In the client, the stamp lies where an update replaces it. Beside it, whoever has the package looks for it. */
export async function stampClient(folder: string, stamp: AppInfo): Promise<void> {
  const file = join(folder, 'app-info.json')
  await writeFile(file, JSON.stringify(stamp, null, 2))
  await cp(file, join(clientIn(folder), 'resources/app-info.json'))
}
