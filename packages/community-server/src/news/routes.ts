import type { NewsTickerApiResponse } from '@brondal/shared/news/records.ts'
import { json, type Route } from '../http.ts'
import { sentencesIn } from '../sentences.ts'

export const newsRoutes: Record<string, Route> = {
  'GET /api/news-ticker': ({ community, url }) => {
    const lang = url.searchParams.get('lang') === 'en' ? 'en' : 'de'
    const items = [{ id: 1, text: sentencesIn(lang)('news.welcome'), url: community.url, sort_order: 1 }]
    const generated_at = new Date().toISOString()
    return json({ ok: true, lang, items, count: items.length, generated_at } satisfies NewsTickerApiResponse)
  },
}
