const MAIN = 'https://www.youtube.com'
/** Plays without following people around. */
const EMBED = 'https://www.youtube-nocookie.com'
const IMAGES = 'https://i.ytimg.com'

const SHORT_LINKS = 'youtu.be'
const VIDEO_HOSTS = ['youtube.com', 'm.youtube.com', 'youtube-nocookie.com']

/** Where the site answers. */
export type VideoSite = { script: string; embed: string; images: string; search: string }

/** With a `base`, another one answers in place of all of these. What people tell each other stays `watchAddress`. */
export function videoSite(base = ''): VideoSite {
  const other = base.trim().replace(/\/+$/, '')
  return {
    script: `${other || MAIN}/iframe_api`,
    embed: `${other || EMBED}/embed/`,
    images: other || IMAGES,
    search: `${other || MAIN}/youtubei/v1/search?prettyPrint=false`,
  }
}

export const isVideoId = (text: string): boolean => /^[\w-]{11}$/.test(text)

/** By this, a video travels between people. */
export const watchAddress = (videoId: string): string => `${MAIN}/watch?v=${videoId}`

/** Which video an address leads to, in any of the forms that people copy. Only the site's own ones count. */
export function parseYouTubeVideoId(text: string): string | undefined {
  const address = URL.parse(text.trim())
  const id = address && idIn(address)
  return id && isVideoId(id) ? id : undefined
}

function idIn({ hostname, pathname, searchParams }: URL): string | null | undefined {
  const host = hostname.toLowerCase().replace(/^www\./, '')
  if (host === SHORT_LINKS) return pathname.split('/').find(Boolean)
  if (!VIDEO_HOSTS.includes(host)) return undefined
  if (pathname === '/watch') return searchParams.get('v')
  const [, kind = '', id] = pathname.split('/')
  return ['embed', 'shorts'].includes(kind) ? id : undefined
}
