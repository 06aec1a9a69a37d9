import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { startVideoSite } from '@brondal/video-site/server.ts'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { parseYouTubeSearchResults, searchYouTube } from './search.ts'

afterEach(() => {
  vi.unstubAllEnvs()
})

test('people find videos with what the site says of them, in their language', async () => {
  const site = await startVideoSite()
  vi.stubEnv('BRONDAL_VIDEO_SITE', site.url)
  const found = await searchYouTube(' Katzen ', 'DE-at')
  expect(found).toHaveLength(20)
  expect(found[0]).toEqual({
    videoId: expect.stringMatching(/^[\w-]{11}$/),
    title: 'Katzen: der Film',
    channel: 'Uhrenfilme',
    duration: expect.stringMatching(/^\d+:\d\d$/),
    views: expect.stringContaining('Aufrufe'),
    published: expect.stringMatching(/^vor/),
    thumbnail: `${site.url}/vi/${found[0]!.videoId}/mqdefault.jpg`,
  })
  expect(await searchYouTube('nichts', 'de')).toEqual([])

  await site.close()
  await expect(searchYouTube('Katzen')).rejects.toThrow('Die Videoseite antwortet nicht')
  expect(await searchYouTube('  ')).toEqual([])
})

test.each([
  { locale: 'pt-BR', language: 'pt' },
  { locale: '', language: 'en' },
  { locale: '1x', language: 'en' },
])('with the locale "$locale", the site is asked in "$language"', async ({ locale, language }) => {
  const asked: string[] = []
  const site = createServer(async (request, response) => {
    asked.push(await text(request))
    response.writeHead(429).end()
  })
  onTestFinished(() => void site.close())
  await once(site.listen(0, '127.0.0.1'), 'listening')
  vi.stubEnv('BRONDAL_VIDEO_SITE', `http://127.0.0.1:${(site.address() as AddressInfo).port}/`)
  await expect(searchYouTube('x'.repeat(250), locale)).rejects.toThrow('HTTP 429')
  expect(JSON.parse(asked[0]!)).toMatchObject({
    context: { client: { hl: language } },
    query: 'x'.repeat(200),
  })
})

const video = (more: object) => ({
  videoRenderer: { videoId: 'abcdefghijk', title: { simpleText: 'A' }, ...more },
})

test.each([
  {
    what: 'a title in pieces',
    reply: [video({ title: { runs: [{ text: 'A' }, {}, null, { text: 'B' }] } })],
    titles: ['AB'],
  },
  {
    what: 'the same video twice',
    reply: { a: [video({})], b: video({ title: { simpleText: 'B' } }) },
    titles: ['A'],
  },
  {
    what: 'an id that is none',
    reply: [video({ videoId: 'abcdefghij.' }), video({ videoId: 7 })],
    titles: [],
  },
  { what: 'a video without a title', reply: [video({ title: null })], titles: [] },
  { what: 'no object at all', reply: null, titles: [] },
  {
    what: 'endless nesting',
    reply: Array(30)
      .fill(0)
      .reduce((inner) => [inner], video({})),
    titles: [],
  },
])('an answer with $what gives $titles', ({ reply, titles }) => {
  expect(parseYouTubeSearchResults(reply).map(({ title }) => title)).toEqual(titles)
})
