import { ownText } from '@brondal/shared/own-text.ts'

const HEAD_BYTES = 10
const MOST_CHARACTERS = 200
const ENCODINGS = ['latin1', 'utf-16', 'utf-16be', 'utf-8']

/** What a file says of itself before the sound begins. */
export function readTag(data: Uint8Array): { end: number; title: string; artist: string } {
  const tag = { end: endOfTag(data), title: '', artist: '' }
  if (tag.end === 0) return tag
  const view = new DataView(data.buffer, data.byteOffset, data.byteLength)
  const version = data[3]!
  // The oldest version has names of three letters, and hardly anybody has such files.
  if (version < 3) return tag
  // A tag has room for thousands of titles, and to read each would hold up everybody.
  const texts: Record<string, Uint8Array> = {}
  for (let at = HEAD_BYTES; at + HEAD_BYTES <= Math.min(data.length, tag.end); ) {
    const name = textIn(data.subarray(at, at + 4))
    const bytes = version === 3 ? view.getUint32(at + 4) : sizeAt(data, at + 4)
    const content = data.subarray(at + HEAD_BYTES, at + HEAD_BYTES + bytes)
    if (!/^[A-Z0-9]{4}$/.test(name)) break
    if (name === 'TIT2' || name === 'TPE1') texts[name] = content
    at += HEAD_BYTES + bytes
  }
  if (texts.TIT2) tag.title = readText(texts.TIT2)
  if (texts.TPE1) tag.artist = readText(texts.TPE1)
  return tag
}

/** Where the sound begins. That may lie beyond `data`, since covers are large. */
export const endOfTag = (data: Uint8Array) =>
  textIn(data.subarray(0, 3)) === 'ID3' && data.length >= HEAD_BYTES ? HEAD_BYTES + sizeAt(data, 6) : 0

/** Seven bits of each byte count. */
const sizeAt = (data: Uint8Array, at: number) =>
  [0, 1, 2, 3].reduce((sum, each) => sum * 128 + (data[at + each]! & 0x7f), 0)

function readText(content: Uint8Array): string {
  const isBigEndian = content[1] === 0xfe && content[2] === 0xff
  const encoding = isBigEndian ? 'utf-16be' : (ENCODINGS[content[0]!] ?? 'latin1')
  const text = new TextDecoder(encoding).decode(content.subarray(1))
  return cleanText(text.split('\0')[0]!)
}

/** One line of words, as titles are. */
export const cleanText = (text: string) =>
  ownText(
    text
      .replace(/[\s\p{Cc}]+/gu, ' ')
      .trim()
      .slice(0, MOST_CHARACTERS),
  )

const textIn = (bytes: Uint8Array) => String.fromCharCode(...bytes)
