/*
 * Fetches news per language and keeps the last good list in memory. Callers who ask for the same
 * language at once share one request, and everyone is answered from the stored list. A failure
 * only moves the time of the next attempt, so callers get older news or an empty list, not an
 * error.
 */
import {
  type NewsTickerApiItem,
  NewsTickerApiResponseSchema,
  type StatusNewsItem,
} from '@brondal/shared/news/records.ts'
import { keptForApplication } from '../application/kept.ts'
import { askCommunity } from '../community/ask.ts'
import { Complaints } from '../community/complaints.ts'

type NewsLanguage = 'de' | 'en'

const TIMEOUT_MS = 12_000
const BACKOFF_BASE_MS = 30_000
const BACKOFF_MAX_MS = 300_000
const MOST_ITEMS = 50
const LONGEST_TEXT = 500

export const newsTickerOf = keptForApplication(() => new NewsTickerService())

/** The maker's news. A service that is away is asked less and less often, and the last news stay meanwhile. */
export class NewsTickerService {
  readonly #complaints = new Complaints('[status-news] news ticker unavailable')
  readonly #items = new Map<NewsLanguage, StatusNewsItem[]>()
  readonly #inflight = new Map<NewsLanguage, Promise<void>>()
  /**
   * Shared by both languages: a failure in one also holds back the other, and a success in either
   * ends the pause.
   */
  #failures = 0
  #askAgainAt = 0

  /** The newest there are in this language. Never fails. */
  async fetchItems(lang: NewsLanguage): Promise<StatusNewsItem[]> {
    // The entry is removed in a later microtask even when the fetch returns at once, so the
    // removal comes after the set below.
    const fetching = this.#inflight.get(lang) ?? this.#fetch(lang).finally(() => this.#inflight.delete(lang))
    this.#inflight.set(lang, fetching)
    await fetching
    return this.getCachedItems(lang)
  }

  getCachedItems(lang: NewsLanguage): StatusNewsItem[] {
    return this.#items.get(lang) ?? []
  }

  async #fetch(lang: NewsLanguage): Promise<void> {
    const startedAt = performance.now()
    if (startedAt < this.#askAgainAt) return
    try {
      const answer = await askCommunity(`/api/news-ticker?lang=${lang}`, {
        base: process.env.BRONDAL_NEWS_TICKER_URL?.trim().replace(/\/+$/, '') || undefined,
        headers: { 'User-Agent': 'Brondal2-Client' },
        withinMs: TIMEOUT_MS,
      })
      // Reading throws on a bad status, malformed text or a reported error, so the old list is
      // replaced only by a valid one.
      this.#items.set(lang, readNews(answer))
      this.#failures = 0
      this.#askAgainAt = 0
      this.#complaints.worked()
    } catch (error) {
      // Counted from the question: the pages ask every 30 seconds, and would just miss the first time otherwise.
      this.#askAgainAt = startedAt + Math.min(BACKOFF_BASE_MS * 2 ** this.#failures, BACKOFF_MAX_MS)
      // Raised after the pause is worked out: 30,000 × 2^0 gives 30 seconds first, then 60, 120
      // and 240. The fifth would be 480 and is capped at 300.
      this.#failures += 1
      this.#complaints.failed(error)
    }
  }
}

function readNews({ status, text }: { status: number; text: string }): StatusNewsItem[] {
  if (status < 200 || status > 299) throw new Error(`HTTP ${status}`)
  const { ok, items } = NewsTickerApiResponseSchema.parse(JSON.parse(text))
  if (!ok) throw new Error('the service reports an error')
  return mapNewsTickerItems(items)
}

/** In their order, without those that say nothing. */
export function mapNewsTickerItems(items: NewsTickerApiItem[]): StatusNewsItem[] {
  // Sorts a copy, with the id deciding between equal places. Blank items go before the cut to 50,
  // so they take no room from others.
  return items
    .toSorted((a, b) => a.sort_order - b.sort_order || a.id - b.id)
    .map(({ id, text, url }): StatusNewsItem => {
      const item = { id: `brd2-news:${id}`, text: text.trim().slice(0, LONGEST_TEXT) }
      const link = url?.trim()
      return link ? { ...item, action: 'open-external', url: link } : { ...item, action: 'none' }
    })
    .filter(({ text }) => text)
    .slice(0, MOST_ITEMS)
}
