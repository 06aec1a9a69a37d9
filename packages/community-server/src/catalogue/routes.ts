import { type Ask, json, type Route } from '../http.ts'
import { Refusal } from '../refusal.ts'
import { type Entry, imageOf, listEntries } from './entries.ts'

/** What people can add to the program. */
export const catalogueRoutes: Record<string, Route> = {
  'GET /api/packs.php': async ({ community, url }) => {
    const wanted = url.searchParams.get('type')
    const entries = (await listEntries()).filter(({ type }) => !wanted || type === wanted)
    const items = entries.map(({ id, type, name, archive }) => ({
      id,
      type,
      name,
      download_url: `${community.url}/packs/archive?id=${id}`,
      image_url: `${community.url}/packs/image?id=${id}`,
      size_bytes: archive.length,
    }))
    return json({ ok: true, items })
  },

  'GET /packs/archive': async (ask) => ({
    headers: { 'Content-Type': 'application/zip' },
    body: (await askedEntry(ask)).archive,
  }),

  'GET /packs/image': async (ask) => ({
    headers: { 'Content-Type': 'image/png' },
    body: await imageOf(await askedEntry(ask)),
  }),
}

async function askedEntry({ url }: Ask): Promise<Entry> {
  const entry = (await listEntries()).find(({ id }) => id === url.searchParams.get('id'))
  if (!entry) throw new Refusal('request.unknown', undefined, 404)
  return entry
}
