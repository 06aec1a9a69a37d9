import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { readKeptFile } from '@brondal/serving/kept-file.ts'

/** A build of the client, as a file beside its package tells of it. */
export type Offer = {
  /** The community server that its clients ask. */
  communityUrl: string
  channel: string
  platform: string
  arch: string
  version: { major: number; minor: number; patch: number; build: number; timestamp: number }
  /** Of the package as it is sent. */
  sha256: string
  /** With it, clients know that the package is from their maker. */
  signature: string
}

/** Where `npm run package` leaves what it has packed. */
export const UPDATES_FOLDER = join(import.meta.dirname, '../../../../dist/updates')

/**
 * What clients of a community server are offered. A client that knows another one, or none, would never come back for
 * updates. The files are read anew each time, so that a new package counts at once.
 */
export async function listOffers(folder: string, communityUrl: string): Promise<Offer[]> {
  const names = await readdir(folder).catch(() => [])
  const files = names.filter((name) => name.endsWith('.json')).sort()
  const read = (text: string): Offer => JSON.parse(text)
  const offers = await Promise.all(files.map((name) => readKeptFile(join(folder, name), read)))
  const place = URL.parse(communityUrl)?.href
  return offers
    .filter((offer) => offer !== undefined)
    .filter((offer) => place && URL.parse(offer.communityUrl)?.href === place)
}

/** As in "brondal2-2.0.1-3-beta-linux-x64.tar.gz". */
export function packageName(offer: Offer): string {
  return `brondal2-${versionText(offer)}-${offer.channel}-${offer.platform}-${offer.arch}.tar.gz`
}

export function versionText({ version: { major, minor, patch, build } }: Offer): string {
  return `${major}.${minor}.${patch}${build > 0 ? `-${build}` : ''}`
}
