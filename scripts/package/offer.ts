import { createHash } from 'node:crypto'
import { createWriteStream } from 'node:fs'
import { mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { createGzip } from 'node:zlib'
import { listOffers, type Offer, packageName } from '@brondal/community-server/updates/offers.ts'
import { create } from 'tar'
import { type AppInfo, appInfoToVersion } from '../../apps/desktop/src/application/build-stamp.ts'
import { toVersion } from '../../apps/desktop/src/application/version.ts'
import { signPackage } from '../../apps/desktop/src/updates/maker-signature.ts'
import type { Maker } from './client.ts'

/**
 * Packs a folder and puts it where a community server offers it to clients. Answers the package's path. With a lower
 * `level`, it is packed faster and gets larger.
 */
export async function offerUpdate(
  folder: string,
  updates: string,
  { makerKey, communityUrl, level = 6 }: Maker & { level?: number },
): Promise<string> {
  const stamp: AppInfo = JSON.parse(await readFile(join(folder, 'app-info.json'), 'utf8'))
  const version = appInfoToVersion(stamp)
  const { major, minor, patch, build, timestamp } = version
  const { platform, arch } = process
  const offer: Offer = {
    communityUrl,
    channel: stamp.clientChannel,
    platform,
    arch,
    // Of the stamp: with any other time, every client would be offered its own version for ever.
    version: { major, minor, patch, build, timestamp },
    sha256: '',
    signature: '',
  }
  const path = join(updates, packageName(offer))
  const entry = path.replace('.tar.gz', '.json')
  await mkdir(updates, { recursive: true })
  offer.sha256 = await pack(folder, `${path}.new`, level)
  offer.signature = signPackage(makerKey, { version, platform, arch, sha256: offer.sha256 })
  await writeFile(`${entry}.new`, JSON.stringify(offer, null, 2))
  // Both are whole before anybody hears of them.
  await rename(`${path}.new`, path)
  await rename(`${entry}.new`, entry)
  await removeOlder(updates, offer)
  return path
}

/** Each is large, and nobody is offered them any more. The one before stays: somebody may be loading it. */
async function removeOlder(updates: string, latest: Offer): Promise<void> {
  const others = (await listOffers(updates, latest.communityUrl))
    .filter((offer) =>
      (['channel', 'platform', 'arch'] as const).every((name) => offer[name] === latest[name]),
    )
    .filter((offer) => packageName(offer) !== packageName(latest))
    // The clock may have been ahead.
    .sort((a, b) => (toVersion(b.version).newerThan(toVersion(a.version)) ? 1 : -1))
  for (const offer of others.slice(1)) {
    const path = join(updates, packageName(offer))
    // Its entry first: what is offered is there.
    for (const file of [path.replace('.tar.gz', '.json'), path]) await rm(file, { force: true })
  }
}

/** Answers the checksum. */
async function pack(folder: string, path: string, level: number): Promise<string> {
  const hash = createHash('sha256')
  const now = new Date()
  const files = create(
    {
      cwd: folder,
      // Whoever unpacks it owns it.
      portable: true,
      // Folders would be from 1970 then.
      onWriteEntry: (entry) => Object.assign(entry, { mtime: now }),
    },
    await readdir(folder),
  )
  await pipeline(
    files,
    createGzip({ level }),
    async function* (chunks: AsyncIterable<Buffer>) {
      for await (const chunk of chunks) {
        hash.update(chunk)
        yield chunk
      }
    },
    createWriteStream(path),
  )
  return hash.digest('hex')
}
