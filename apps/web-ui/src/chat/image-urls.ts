import { bareAddress } from '@brondal/shared/links/bare-address.ts'
import { isOnInternet } from '../pictures/unasked.ts'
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
    .map(([address]) => URL.parse(bareAddress(address)))
    .filter((url) => url !== null && IMAGE_EXTENSION.test(url.href))
  const drawn = parts.length - 1
  return [...new Set(urls.map((url) => url!.href))].slice(0, Math.max(0, MOST_IMAGES - drawn))
}

/** Whether an image that somebody else chose is loaded without being asked for. */
export const loadsByItself = (address: string) =>
  readSetting('brondal.settings.chat.autoLoadImages') && isOnInternet(address)
