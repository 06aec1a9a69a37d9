import { isUtf8 } from 'node:buffer'
import { cleanText } from '../studio/mp3/tag.ts'

/** Takes out what a station writes after each `every` bytes of its sound, and tells the titles. */
export async function* withoutTitles(
  bytes: AsyncIterable<Buffer>,
  every: number,
  onTitle: (title: string) => void,
): AsyncGenerator<Buffer> {
  let untilTitle = every
  let title = Buffer.alloc(0)
  for await (const chunk of bytes) {
    let rest = chunk
    while (rest.length > 0) {
      if (untilTitle > 0) {
        yield rest.subarray(0, untilTitle)
        const taken = Math.min(untilTitle, rest.length)
        untilTitle -= taken
        rest = rest.subarray(taken)
        continue
      }
      // Its first byte says how long it is, in sixteens.
      const length = 1 + 16 * (title[0] ?? rest[0]!)
      const missing = length - title.length
      title = Buffer.concat([title, rest.subarray(0, missing)])
      rest = rest.subarray(missing)
      if (title.length < length) continue
      // Many stations still write as in the nineties.
      const words = title.toString(isUtf8(title) ? 'utf8' : 'latin1', 1)
      const text = words.split("StreamTitle='", 2)[1]?.split("';", 1)[0]
      if (text !== undefined) onTitle(cleanText(text))
      title = Buffer.alloc(0)
      untilTitle = every
    }
  }
}
