import { expect, test, vi } from 'vitest'
import type { ServerCall } from '../session/subject.ts'
import { broadcast } from '../windows/broadcast.ts'
import { newsTickerOf } from './news-ticker.ts'
import { news } from './subject.ts'

vi.mock('../windows/broadcast.ts')
vi.mock('../updates/news.ts', () => ({ updateNews: async () => [] }))

test('news in a language that people have just left come too late', async () => {
  const german = Promise.withResolvers<[]>()
  const english = [{ id: '1', text: 'Hello' }]
  const fetchItems = (lang: string) => (lang === 'de' ? german.promise : english)
  const call = { application: {} } as ServerCall
  vi.spyOn(newsTickerOf(call.application), 'fetchItems').mockImplementation(async (lang) => fetchItems(lang))
  const refresh = news.requests['app.refreshStatusNews']
  const late = refresh({ lang: 'de' }, call)
  await refresh({ lang: 'en' }, call)
  german.resolve([])
  await late
  expect(vi.mocked(broadcast).mock.calls).toEqual([['app.statusNewsChanged', english]])
})
