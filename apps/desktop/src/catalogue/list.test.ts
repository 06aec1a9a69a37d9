import { expect, test, vi } from 'vitest'
import { askCommunity } from '../community/ask.ts'
import { listCatalogue } from './list.ts'

vi.mock('../community/ask.ts', async (original) => ({ ...(await original()), askCommunity: vi.fn() }))

const answer = (body: unknown, status = 200) =>
  vi.mocked(askCommunity).mockResolvedValueOnce({
    status,
    headers: new Headers(),
    text: typeof body === 'string' ? body : JSON.stringify(body),
  })

test('the catalogue lists whatever can be downloaded and has a name', async () => {
  const url = 'https://packs.example/get'
  const images = 'https://packs.example/images'
  answer({
    items: [
      { id: 7, name: ' Zebra ', type: 'Themes', download_url: ` ${url} `, size_bytes: '2048' },
      { name: 'Äpfel', download_url: `${url}?ID=12`, size: -1, image_url: ` ${images}/a.png ` },
      { name: 'Bells', type: 'choir', download_url: url, size_bytes: 'much', image_url: 'data:,' },
      { name: 'Plug', type: 'plugin', download_url: url, id: ' ' },
      { name: ' ', download_url: url },
      { name: 'Nowhere' },
      null,
    ],
  })
  expect(await listCatalogue()).toEqual([
    {
      catalogId: '12',
      type: 'soundpack',
      name: 'Äpfel',
      downloadUrl: `${url}?ID=12`,
      sizeBytes: 0,
      imageUrl: `${images}/a.png`,
    },
    {
      catalogId: expect.stringMatching(/^[\da-f]{12}$/),
      type: 'soundpack',
      name: 'Bells',
      downloadUrl: url,
      sizeBytes: 0,
      imageUrl: 'data:,',
    },
    { catalogId: expect.any(String), type: 'plugin', name: 'Plug', downloadUrl: url, sizeBytes: 0 },
    { catalogId: '7', type: 'theme', name: 'Zebra', downloadUrl: url, sizeBytes: 2048 },
  ])
})

test.each([
  { body: '', says: undefined },
  { body: '<html>', status: 502, says: 'Pack-Katalog: ungültige Antwort (502)' },
  { body: { ok: false, error: 'Closed today', message: 'Sorry' }, says: 'Closed today' },
  { body: {}, status: 500, says: 'Pack-Katalog-Fehler (500)' },
])('a catalogue that answers $body with $status says: $says', async ({ body, status, says }) => {
  answer(body, status)
  expect(await listCatalogue('theme').catch(({ message }) => message)).toEqual(says ?? [])
})
