import { readSetting } from '../settings/settings.ts'
import { MOST_IMAGES } from './markup/parse-bbcode.ts'

const IMAGE_EXTENSION = /\.(?:png|jpe?g|gif|webp)(?:[?#][^\s<>]*)?$/i

/**
 * The addresses of images in a chat line as it came from the server, each once. Where markup is drawn, the images in it
 * stand in the line already.
 */
export function findChatImageUrls(text: string, isMarkupDrawn = false): string[] {
  const parts = isMarkupDrawn ? text.split(/\[img\][^[]+\[\/img\]/i) : [text]
  const urls = [...parts.join(' ').matchAll(/https?:\/\/[^\s<>[\]]+/gi)]
    .map(([address]) => URL.parse(withoutPunctuation(address)))
    .filter((url) => url !== null && IMAGE_EXTENSION.test(url.href))
  const drawn = parts.length - 1
  return [...new Set(urls.map((url) => url!.href))].slice(0, Math.max(0, MOST_IMAGES - drawn))
}

/** The sentence goes on behind an address. */
const withoutPunctuation = (address: string) => address.replace(/(?<![),.!?])[),.!?]+$/, '')

/** A name that the whole internet knows: no address in numbers, and none that only a network at home has. */
const PUBLIC_NAME =
  /\.(?!(?:local|localhost|localdomain|internal|intranet|private|lan|home|corp|arpa)\.?$)[a-z][a-z\d-]*\.?$/i

/** Whether an image that somebody else chose is loaded without being asked for. */
export const loadsByItself = (address: string) =>
  readSetting('brondal.settings.chat.autoLoadImages') && isOnInternet(address)

/**
 * Whether an address harms nobody who only looks at what is there. A device at home might do what it says, so it has to
 * prove its name, which only servers on the internet can.
 */
export function isOnInternet(address: string): boolean {
  const url = URL.parse(address)
  return url?.protocol === 'https:' && PUBLIC_NAME.test(url.hostname)
}
