import { useState } from 'react'

/** The forum names badge images by a file type that it may not have. These are tried in its place. */
const FALLBACKS: Record<string, string[]> = {
  png: ['svg', 'webp', 'jpg', 'gif'],
  jpg: ['svg', 'webp', 'png', 'gif'],
  gif: ['svg', 'webp', 'png', 'jpg'],
  webp: ['svg'],
  svg: [],
}
const ANY_TYPE = ['svg', 'webp', 'png', 'jpg', 'gif']

/** The same address with the next file type that was not tried yet. */
function nextForumBadgeImageUrl(url: string, tried: readonly (string | undefined)[]): string | undefined {
  const [, base, type = '', rest = ''] =
    /^([^?#]+)\.([a-z0-9]+)((?:\?[^#]*)?(?:#.*)?)$/i.exec(url.trim()) ?? []
  if (!base) return undefined
  const current = type.toLowerCase().replace('jpeg', 'jpg')
  return (FALLBACKS[current] ?? ANY_TYPE)
    .map((other) => `${base}.${other}${rest}`)
    .find((address) => !tried.includes(address))
}

/** What an image of a badge shows, and what it does when that cannot be loaded. In the end it shows nothing. */
export function useForumBadgeImageSrc(url: string): { address: string; hidden: boolean; onError(): void } {
  const [tried, setTried] = useState<(string | undefined)[]>([url])
  // Another badge begins anew.
  const addresses = tried[0] === url ? tried : [url]
  const address = addresses.at(-1)
  return {
    address: address ?? '',
    hidden: address === undefined,
    onError: () => setTried([...addresses, nextForumBadgeImageUrl(url, addresses)]),
  }
}
