import { mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, relative } from 'node:path'
import { UPDATES_FOLDER } from '@brondal/community-server/updates/offers.ts'
import { readOptions } from '@brondal/serving/read-options.ts'
import { PRODUCT } from '@brondal/shared/product.ts'
import { buildClient, stampClient } from './package/client.ts'
import { chooseCommunity } from './package/community.ts'
import { loadOrMakeMakerKey, makerKeyFile } from './package/maker-key.ts'
import { offerUpdate } from './package/offer.ts'
import { remember, remembered } from './package/remembered.ts'
import { newStamp, nextVersion } from './package/stamp.ts'
import { buildPagesIfStale } from './pages.ts'

const folder = mkdtempSync(join(tmpdir(), 'brondal-package-'))
process.on('exit', () => rmSync(folder, { recursive: true, force: true }))
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => process.exit(1))

try {
  const {
    version = nextVersion(versionOfSources(), remembered('version')),
    channel,
    community,
  } = readOptions({ version: { type: 'string' }, channel: { type: 'string' }, community: { type: 'string' } })
  const stamp = newStamp(version, channel)
  const makerKey = loadOrMakeMakerKey()
  const communityUrl = chooseCommunity(community)
  buildPagesIfStale()
  console.log(`Packing ${PRODUCT.name} ${version} …`)
  await buildClient(folder, { makerKey, communityUrl })
  await stampClient(folder, stamp)
  const path = await offerUpdate(folder, UPDATES_FOLDER, { makerKey, communityUrl })
  remember('version', version)
  const megabytes = Math.round(statSync(path).size / 1e6)
  console.log(`${relative(process.cwd(), path)} (${megabytes} MB): to install it, unpack it.
${inWords(communityUrl)}
Signed with the key in ${makerKeyFile()}: keep it, clients take updates of no other.`)
} catch (error) {
  console.error((error as Error).message)
  process.exitCode = 1
}

function inWords(communityUrl: string): string {
  return communityUrl
    ? `It is offered to clients of ${communityUrl}, as soon as a community server of this checkout runs with that --url. The first bookmark is the voice server beside it.`
    : 'It knows no community server, so it gets no updates: "npm run package -- --community https://…" names one.'
}

function versionOfSources(): string {
  return JSON.parse(readFileSync(join(import.meta.dirname, '../package.json'), 'utf8')).version
}
