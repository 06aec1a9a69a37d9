import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { app } from '@brondal/shell/app.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { askForPicture } from './ask.ts'
import { keptPicture } from './kept.ts'

vi.mock('./ask.ts')

const WEEK_MS = 7 * 24 * 60 * 60 * 1000
const picture = (type: string, bytes: string) =>
  new Response(bytes, { headers: { 'content-type': type, etag: '"1"' } })

test('a picture is downloaded once, asked for again after a week, and stays when its server is away', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'pictures-'))
  app.setPath('userData', folder)
  vi.spyOn(console, 'warn').mockReturnValue()
  onTestFinished(async () => {
    vi.restoreAllMocks()
    vi.useRealTimers()
    await rm(folder, { recursive: true })
  })
  const asked = vi.mocked(askForPicture)
  const shown = async (address = 'https://packs.example/a.png') => {
    const kept = await keptPicture(address)
    return kept && (await readFile(kept.path, 'utf8'))
  }
  asked.mockResolvedValueOnce(picture('image/png', 'old'))
  expect(await Promise.all([shown('HTTPS://packs.example/a.png#top'), shown()])).toEqual(['old', 'old'])
  expect(await shown()).toBe('old')
  expect(asked).toHaveBeenCalledOnce()

  vi.useFakeTimers({ now: Date.now() + WEEK_MS, toFake: ['Date'] })
  asked.mockRejectedValueOnce(new Error('away'))
  expect(await shown()).toBe('old')
  asked.mockResolvedValueOnce(picture('image/webp', 'new'))
  expect(await shown()).toBe('new')
  expect(asked.mock.lastCall![1].headers).toMatchObject({ 'if-none-match': '"1"' })
  expect((await readdir(join(folder, 'cache/catalog-images'))).map((name) => name.slice(40)).sort()).toEqual([
    '.meta.json',
    '.webp',
  ])
  asked.mockRejectedValueOnce(new Error('away'))
  expect(await shown('https://packs.example/b.png')).toBeUndefined()
})
