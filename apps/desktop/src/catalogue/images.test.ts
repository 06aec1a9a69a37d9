import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { app } from '@brondal/shell/app.ts'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { answerImageRequest, rewriteCatalogItemImageUrl } from './images.ts'

const WEEK_MS = 7 * 24 * 60 * 60 * 1000
const fetched = vi.fn<typeof fetch>()
const image = (type: string, bytes = 'image') =>
  new Response(bytes, { headers: { 'content-type': type, etag: '"1"' } })

let folder: string
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'catalog-images-'))
  app.setPath('userData', folder)
  vi.stubGlobal('fetch', fetched.mockReset())
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(async () => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  await rm(folder, { recursive: true })
})

test('an image is downloaded once, asked for again after a week, and stays when its server is away', async () => {
  const address = rewriteCatalogItemImageUrl('HTTPS://packs.example/a.png#top')!
  expect(address).toBe(rewriteCatalogItemImageUrl('https://packs.example/a.png'))
  fetched.mockResolvedValueOnce(image('image/png'))
  const shown = await Promise.all([answerImageRequest(address), answerImageRequest(address)])
  expect(await Promise.all(shown.map((answer) => answer.text()))).toEqual(['image', 'image'])
  expect(fetched).toHaveBeenCalledOnce()

  vi.useFakeTimers({ now: Date.now() + WEEK_MS, toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  fetched.mockRejectedValueOnce(new TypeError('fetch failed'))
  expect((await answerImageRequest(address)).status).toBe(200)
  fetched.mockResolvedValueOnce(image('image/webp', 'newer'))
  expect(await (await answerImageRequest(address)).text()).toBe('newer')
  expect(fetched.mock.lastCall![1]).toMatchObject({ headers: { 'If-None-Match': '"1"' } })
  expect((await readdir(join(folder, 'cache/catalog-images'))).map((name) => name.slice(40)).sort()).toEqual([
    '.meta.json',
    '.webp',
  ])
})

test.each([
  { what: 'a page', answer: image('text/html', '<script>'), status: 404 },
  { what: 'a huge file', answer: image('image/png', 'x'.repeat(5 * 1024 * 1024 + 1)), status: 404 },
  { what: 'a drawing', answer: image('image/svg+xml; charset=utf-8', '<svg>'), status: 200 },
  { what: 'a photo.JPEG', answer: image('application/octet-stream'), status: 200, type: 'image/jpeg' },
])('$what in place of an image answers $status, and runs nothing', async ({ what, answer, status, type }) => {
  fetched.mockResolvedValueOnce(answer)
  const shown = await answerImageRequest(rewriteCatalogItemImageUrl(`https://packs.example/${what}`)!)
  expect(shown.status).toBe(status)
  if (type) expect(shown.headers.get('content-type')).toBe(type)
  if (status === 200) expect(shown.headers.get('content-security-policy')).toContain('sandbox')
})
