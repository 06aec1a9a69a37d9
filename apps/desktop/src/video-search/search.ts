/*
 * Searches the video site over HTTP and turns its loosely built JSON answer into a short list of
 * flat records. A query is trimmed and cut, posted, its status checked, and the parsed reply
 * walked recursively for `videoRenderer` objects. A site that cannot be reached ends in a
 * `Failure`, whereas a bad status or broken JSON throws an ordinary error. Nothing is kept between
 * searches.
 */
import { isVideoId, videoSite } from '@brondal/shared/watch-together/addresses.ts'
import type { YouTubeSearchResult } from '@brondal/shared/watch-together/records.ts'
import { boundedText } from '../community/ask.ts'
import { Failure } from '../i18n/failure.ts'

const LONGEST_QUERY = 200
const TIMEOUT_MS = 10_000
/** The site answers those who say what its own pages say of themselves. */
const CLIENT_VERSION = '2.20250101.00.00'

const MAX_RESULTS = 20
/**
 * Bounds the recursion on a foreign answer: a value at depth 24 is still looked at, one at 25 is
 * not.
 */
const MAX_DEPTH = 24
const LONGEST_TEXT = 500

/** Asks the video site as its own pages do, which takes neither a key nor an account. */
export async function searchYouTube(query: string, locale = 'en'): Promise<YouTubeSearchResult[]> {
  const words = query.trim().slice(0, LONGEST_QUERY)
  if (!words) return []
  // `de-AT` gives `de`; a locale that does not begin with two letters gives `en`.
  const [language = 'en'] = /^[a-z]{2}/i.exec(locale) ?? []
  const client = { clientName: 'WEB', clientVersion: CLIENT_VERSION, hl: language.toLowerCase() }
  const { status, text } = await askSite(JSON.stringify({ context: { client }, query: words }))
  if (status < 200 || status > 299) throw new Error(`YouTube search failed (HTTP ${status})`)
  return parseYouTubeSearchResults(JSON.parse(text))
}

async function askSite(body: string): Promise<{ status: number; text: string }> {
  try {
    const response = await fetch(videoSite(process.env.BRONDAL_VIDEO_SITE).search, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body,
      signal: AbortSignal.timeout(TIMEOUT_MS),
    })
    return { status: response.status, text: await boundedText(response) }
  } catch (error) {
    // A `Failure` raised inside the block keeps its own message. The rest, such as a refused
    // connection or the timeout, becomes one message, with the original error as its cause.
    if (error instanceof Failure) throw error
    throw new Failure('watchTogether.unreachable', undefined, { cause: error })
  }
}

/** The videos in an answer, wherever they stand in it: the site moves them about. */
export function parseYouTubeSearchResults(reply: unknown): YouTubeSearchResult[] {
  const results = new Map<string, YouTubeSearchResult>()
  collect(reply, 0)
  return [...results.values()]

  function collect(value: unknown, depth: number): void {
    // Checked on entry to every value, so the walk winds down soon after the twentieth video.
    // Arrays count as objects here, and `Object.values` walks them too.
    if (results.size >= MAX_RESULTS || depth > MAX_DEPTH || !isObject(value)) return
    const { videoRenderer } = value
    if (!isObject(videoRenderer)) {
      for (const member of Object.values(value)) collect(member, depth + 1)
      return
    }
    const result = readVideo(videoRenderer)
    // The first record with an id wins, and the map keeps the order in which the site listed them.
    if (isVideoId(result.videoId) && result.title && !results.has(result.videoId))
      results.set(result.videoId, result)
  }
}

type Node = Record<string, unknown>
const isObject = (value: unknown): value is Node => typeof value === 'object' && value !== null

function readVideo(video: Node): YouTubeSearchResult {
  // The record, thumbnail address included, is built before the id is checked. Whoever calls this
  // has to test `videoId` first, as `collect` does.
  const videoId = typeof video.videoId === 'string' ? video.videoId : ''
  return {
    videoId,
    title: textOf(video.title),
    channel: textOf(video.ownerText ?? video.longBylineText),
    duration: textOf(video.lengthText),
    views: textOf(video.shortViewCountText ?? video.viewCountText),
    published: textOf(video.publishedTimeText),
    thumbnail: `${videoSite(process.env.BRONDAL_VIDEO_SITE).images}/vi/${videoId}/mqdefault.jpg`,
  }
}

/** Some texts come in one piece, others in several. */
function textOf(node: unknown): string {
  if (!isObject(node)) return ''
  const { simpleText, runs } = node
  if (typeof simpleText === 'string') return simpleText.slice(0, LONGEST_TEXT)
  if (!Array.isArray(runs)) return ''
  // A run may be null or lack a text and then adds nothing: `Foo `, null and `bar` become `Foo
  // bar`.
  const pieces = runs.map((run) => (typeof run?.text === 'string' ? run.text : ''))
  return pieces.join('').slice(0, LONGEST_TEXT)
}
