/*
 * Turns times, sources and songs into the short texts that the player shows. A song's own title
 * stands unless it is blank or looks like an address; then a name is worked out from the address,
 * first by stations known by name, then by the first telling part of the host. Nothing is kept
 * between calls, and translated words are looked up at each one.
 */
import type { BotSong } from '@brondal/shared/music-bots/records.ts'
import { t } from '../i18n/language.ts'

/** A time as a clock shows it, such as 1:05. */
export function formatBotTime(ms: number): string {
  // Rounds down, so a second shows only once it is complete, and never goes below zero.
  const seconds = Math.max(0, Math.floor(ms / 1000))
  const [hours, minutes] = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60]
  const twoDigits = (number: number) => String(number).padStart(2, '0')
  // Hours appear only if there are some, and only then do the minutes get two digits: 65,000 ms
  // give 1:05, an hour more gives 1:01:05.
  return [...(hours ? [hours, twoDigits(minutes)] : [minutes]), twoDigits(seconds % 60)].join(':')
}

/** Where something comes from: of an address, only the server. */
export function shortenStreamLabel(given: string): string {
  const text = given.trim()
  // An address that cannot be parsed has no host and becomes the general word, so the raw text is
  // not shown.
  if (isWebAddress(text)) return hostOf(text) ?? t('duradAro.stream')
  return /ffmpeg/i.test(text) ? 'FFmpeg' : text
}

export function playlistTrackLabels(song: Pick<BotSong, 'title' | 'description' | 'url'>) {
  const [title, description, url] = [song.title.trim(), song.description.trim(), song.url.trim()]
  // `SITE_WITH_PATH` catches titles such as `streams.bigfm.de/x`, which are addresses without a
  // scheme.
  const isAddress = !title || isWebAddress(title) || title === url || SITE_WITH_PATH.test(title)
  const hint = /ffmpeg/i.test(description)
    ? t('duradAro.ffmpegStream')
    : description && !isWebAddress(description)
      ? description
      : t('duradAro.liveStream')
  // Empty for a song without `url`; the subtitle is then the hint alone, as it is when both would
  // say the same.
  const host = shortenStreamLabel(url)
  return {
    title: isAddress ? friendlyStreamName(url || title) : title,
    subtitle: host && host !== hint ? `${hint} · ${host}` : hint,
  }
}

const SITE_WITH_PATH = /\.(?:de|fm|com|net|org)\//i
const isWebAddress = (text: string) => /^https?:\/\//i.test(text)
/**
 * `URL.parse` gives null for what it cannot read, which becomes undefined here instead of an
 * exception.
 */
const hostOf = (address: string) => URL.parse(address)?.hostname.replace(/^www\./i, '')

/** What people call a station, as far as its address tells. */
function friendlyStreamName(address: string): string {
  if (!address) return t('duradAro.stream')
  const url = isWebAddress(address) ? URL.parse(address) : undefined
  // Null means a web address that failed to parse; undefined means text without a scheme, which is
  // itself taken for the host below.
  if (url === null) return shortenStreamLabel(address)
  const host = url ? hostOf(address)! : address.replace(/^www\./i, '')
  const path = url ? (url.pathname + url.search).toLowerCase() : ''
  return knownStation(host.toLowerCase(), path) ?? nameFromHost(host)
}

/**
 * Expects both parts in lower case. The first match wins, and some stations are also known by
 * their path, whatever the host. Undefined leaves the name to `nameFromHost`.
 */
function knownStation(host: string, path: string): string | undefined {
  const isAt = (...parts: string[]) => parts.some((part) => host.includes(part))
  if (isAt('bigfm')) return 'bigFM'
  if (isAt('rautemusik')) {
    if (path.includes('techno')) return 'RauteMusik Techno'
    return path.includes('breakz') ? 'RauteMusik BreakZ' : 'RauteMusik'
  }
  if (isAt('byte.fm', 'bytefm')) return 'ByteFM'
  if (isAt('ffh.de')) return 'Hit Radio FFH'
  if (isAt('ffn.de') || path.includes('radiobollerwagen')) return 'Radio Bollerwagen'
  if (isAt('wdr') || path.includes('1live')) return '1LIVE'
  if (!isAt('laut.fm')) return undefined
  // Each station there has a name of its own before the portal's.
  const [station = ''] = host.split('.')
  // `eins-zwei.laut.fm` gives Eins Zwei; a first label that names no station gives the portal.
  return ['stream', 'www', 'laut'].includes(station) ? 'laut.fm' : titleCaseHostLabel(station)
}

const GENERIC = ['stream', 'www', 'mp3', 'edge', 'cdn', 'high', 'live', 'audio', 'icecast']

/**
 * Skips labels that many hosts share: `stream.night-owls.example` gives Night Owls. If all are
 * such, as in `live.cdn`, the host stays as it is.
 */
function nameFromHost(host: string): string {
  const telling = host.split('.').find((label) => label && !GENERIC.includes(label.toLowerCase()))
  return telling ? titleCaseHostLabel(telling) : host
}

/**
 * Only the first letter of each word is raised; capitals further on are kept.
 */
const titleCaseHostLabel = (label: string): string =>
  label.replace(/[-_]+/g, ' ').replace(/[a-z0-9]+/gi, (word) => word[0]!.toUpperCase() + word.slice(1))
