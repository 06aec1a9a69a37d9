/*
 * Checks the news service against a mocked community request: languages kept apart, growing pauses
 * after failures, and the order and filtering of items. Timers are fake, so twenty minutes of
 * polling pass at once, and the clock the service reads moves along with them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { askCommunity } from '../community/ask.ts'
import { mapNewsTickerItems, NewsTickerService } from './news-ticker.ts'

vi.mock('../community/ask.ts')
const ask = vi.mocked(askCommunity)

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  ask.mockReset()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const news = (lang: string) => {
  const items = [{ id: 1, text: `News (${lang})`, url: ' https://brondal.example ', sort_order: 1 }]
  const text = JSON.stringify({ ok: true, lang, items, count: 1, generated_at: '' })
  return { status: 200, headers: new Headers(), text }
}

test('each language has its own news, also when both ask at once', async () => {
  // The path ends in the language code, so each answer shows which language was asked for.
  ask.mockImplementation(async (path) => news(path.slice(-2)))
  const ticker = new NewsTickerService()
  const [german, english] = await Promise.all([ticker.fetchItems('de'), ticker.fetchItems('en')])
  expect([german[0]?.text, english[0]?.text]).toEqual(['News (de)', 'News (en)'])
})

test('a service that is away is asked less and less often, and the last news stay', async () => {
  // The good answer is used up by the first fetch, before the loop. Every request after it fails.
  ask.mockResolvedValueOnce(news('de')).mockRejectedValue(new Error('HTTP 500'))
  const ticker = new NewsTickerService()
  const known = await ticker.fetchItems('de')
  const askedAfterSeconds: number[] = []
  // As the pages do.
  for (let seconds = 0; seconds <= 1_200; seconds += 30) {
    // Forgets the calls but keeps the failing answer, so the count below concerns this round
    // alone.
    ask.mockClear()
    expect(await ticker.fetchItems('de')).toEqual(known)
    if (ask.mock.calls.length > 0) askedAfterSeconds.push(seconds)
    vi.advanceTimersByTime(30_000)
  }
  // The first failure is at 0. The pauses are then 30, 60, 120 and 240 seconds, and 300 from there
  // on: 210 + 240 = 450, 450 + 300 = 750.
  expect(askedAfterSeconds).toEqual([0, 30, 90, 210, 450, 750, 1_050])
  expect(console.warn).toHaveBeenCalledOnce()
})

test('news come in their order, and those without words do not', () => {
  const item = (id: number, sort_order: number, text = ` ${id} `, url?: string) => ({
    id,
    text,
    url,
    sort_order,
  })
  // Items 9 and 4 share a place, so the lower id goes first. A link of blanks counts as none, and
  // item 5 has no words and drops out.
  const items = [item(1, 2), item(9, 1, ' 9 ', '  '), item(4, 1, '4', 'https://a.example'), item(5, 0, '  ')]
  expect(mapNewsTickerItems(items)).toEqual([
    { id: 'brd2-news:4', text: '4', action: 'open-external', url: 'https://a.example' },
    { id: 'brd2-news:9', text: '9', action: 'none' },
    { id: 'brd2-news:1', text: '1', action: 'none' },
  ])
})
