const IMAGE_EXTENSION = /\.(?:png|jpe?g|gif|webp)(?:[?#][^\s<>]*)?$/i

/** The addresses of images in a chat line as it came from the server, each once. */
export function findChatImageUrls(text: string): string[] {
  const tagged = text.matchAll(/\[img\]([^[]+)\[\/img\]/gi).map(([, address]) => address!.trim())
  const written = text.matchAll(/https?:\/\/[^\s<>[\]]+/gi).map(([address]) => withoutPunctuation(address))
  const urls = [...tagged, ...written].map((address) => URL.parse(address))
  return [
    ...new Set(
      urls
        .filter((url) => url !== null && /^https?:$/.test(url.protocol) && IMAGE_EXTENSION.test(url.href))
        .map((url) => url!.href),
    ),
  ]
}

/** The sentence goes on behind an address. */
const withoutPunctuation = (address: string) => address.replace(/(?<![),.!?])[),.!?]+$/, '')
