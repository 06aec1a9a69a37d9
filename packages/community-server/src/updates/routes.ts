/*
 * Answers two kinds of question at one address, told apart by `type`: which builds there are, and
 * the package of one of them. Both go through `listOffers`, so a package can be had only while its
 * offer is listed for this community's address.
 */
import { open } from 'node:fs/promises'
import { join } from 'node:path'
import { type Answer, type Ask, json, type Route } from '../http.ts'
import { Refusal } from '../refusal.ts'
import { listOffers, packageName, versionText } from './offers.ts'

/** New versions of the client. */
export const updateRoutes: Record<string, Route> = {
  'GET /brd2/api.php': (ask) => {
    const type = ask.url.searchParams.get('type')
    if (type === 'update-info') return tellOfUpdates(ask)
    if (type === 'update-download') return sendPackage(ask)
    throw new Refusal('request.unknown', undefined, 404)
  },
}

async function tellOfUpdates({ community }: Ask): Promise<Answer> {
  const offers = await listOffers(community.updatesFolder, community.url)
  // A channel without offers has no key in the answer, not an empty list.
  return json({ success: true, ...Object.groupBy(offers, ({ channel }) => channel) })
}

async function sendPackage({ community, url }: Ask): Promise<Answer> {
  const wanted = url.searchParams
  // The version is compared as text: build 3 of 2.0.1 is asked for as "2.0.1-3", build 0 as
  // "2.0.1". A missing parameter is null and matches no offer.
  const offer = (await listOffers(community.updatesFolder, community.url)).find(
    (one) =>
      versionText(one) === wanted.get('version') &&
      (['channel', 'platform', 'arch'] as const).every((name) => one[name] === wanted.get(name)),
  )
  if (!offer) throw new Refusal('request.unknown', undefined, 404)
  const name = packageName(offer)
  const file = await open(join(community.updatesFolder, name))
  const { size } = await file.stat()
  return {
    headers: {
      'Content-Type': 'application/gzip',
      'Content-Length': String(size),
      'Content-Disposition': `attachment; filename="${name}"`,
    },
    body: file.createReadStream(),
  }
}
