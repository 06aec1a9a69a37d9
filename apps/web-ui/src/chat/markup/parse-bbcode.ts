import { ELEMENTS, TAG, type TextElement } from '@brondal/shared/chat/tags.ts'
import { bareAddress } from '@brondal/shared/links/bare-address.ts'

export type TextStyle = { elements: TextElement[]; color?: string; fontSize?: number }

/** What a line is made of. There is nothing else that a peer's text can become. */
export type ChatPiece =
  | { kind: 'text'; text: string; style: TextStyle }
  | { kind: 'flag'; text: string }
  | { kind: 'link' | 'client'; href: string; label: ChatPiece[] }
  | { kind: 'image'; src: string }
  | { kind: 'break' | 'rule' }

type ParseOptions = { bbcode?: boolean; detectUrls?: boolean; emoticons?: boolean }

const EMOTICONS = new Map([
  [':D', '😄'],
  [':)', '🙂'],
  [':(', '🙁'],
  [';)', '😉'],
  [':p', '😛'],
  [':P', '😛'],
  [':o', '😮'],
  [':O', '😮'],
  [':|', '😐'],
  ['<3', '❤️'],
])

// In this order: an escaped tag, a tag, a web address, an emoticon, a flag. None of them looks further ahead
// than it reaches, so that a long line costs no more than its length.
const TOKEN = new RegExp(
  [
    String.raw`(?<backslash>\\)(?=\[${TAG}\])`,
    String.raw`\[(?<tag>${TAG})\]`,
    String.raw`(?<=^|[\s\]])(?<url>https?:\/\/(?:[^\s<[]|\[(?!${TAG}\]))+)`,
    String.raw`(?<=^|\s)(?<emoticon>[:;]-?[D()po|]|<3)(?=$|[\s.,!?])`,
    String.raw`(?<flag>[\u{1f1e6}-\u{1f1ff}]{2})`,
  ].join('|'),
  'giu',
)

/** Nobody writes more. What follows stays text: tens of thousands of elements would hold up the whole page. */
const MOST_TOKENS = 1000

/** What follows these is a link: each one is asked for at its own server. */
export const MOST_IMAGES = 10

/** Each is an image of its own. What follows stays a letter. */
const MOST_FLAGS = 20

const BARE_ADDRESS = /(https?:\/\/[^[]+)\[\/(url|img)\]/iy
const SAFE_HTTP_URL = /^https?:\/\/[^\s\p{Cc}"<>[\]]+$/iu
const SAFE_CLIENT_HREF = /^client:\/\/[^\p{Cc}"<>[\]]+$/iu

/**
 * Up to its last letter, with its vowel sign, or digit: quotation marks and brackets are those of the sentence. A
 * beginning alone names no site, as the rest may stand behind a space that nobody sees. Before an "@", people read a site.
 */
const NAMED_ADDRESS = /(https?:|\bwww\.)([^\s()@]*[\p{L}\d]\p{M}*)?/giu

const siteOf = (address: string) =>
  URL.parse(address.replace(/^www\./i, 'https://'))?.host.replace(/^www\./, '')

/** Reads a line as its parts. Tags that lead nowhere safe leave only their text. */
export function parseBbcode(text: string, { bbcode, detectUrls, emoticons }: ParseOptions): ChatPiece[] {
  const line: ChatPiece[] = []
  /** The line, or the label of the link that is open. */
  let pieces = line
  const opened = new Map<TextElement, number>()
  const colors: string[] = []
  const sizes: number[] = []
  let images = 0
  let flags = 0
  let style: TextStyle = { elements: [] }
  const isCode = () => style.elements.includes('code')

  // These need their end. Bold and its like hold until the line is over.
  const lastEnds = new Map<string, number>()
  for (const { 1: name, index } of text.matchAll(/\[\/(url|color|size)\]/gi))
    lastEnds.set(name!.toLowerCase(), index)

  function add(added: string) {
    const last = pieces.at(-1)
    if (last?.kind === 'text' && last.style === style) last.text += added
    else if (added) pieces.push({ kind: 'text', text: added, style })
  }

  function addLink(href: string) {
    // A link inside of another one would take its place.
    if (pieces !== line) add(href)
    else pieces.push({ kind: 'link', href, label: [{ kind: 'text', text: href, style }] })
  }

  function openLink(href: string) {
    const kind = SAFE_HTTP_URL.test(href) ? 'link' : SAFE_CLIENT_HREF.test(href) ? 'client' : undefined
    if (!kind || pieces !== line) return
    const label: ChatPiece[] = []
    pieces.push({ kind, href, label })
    pieces = label
  }

  /** Where a label names another site, people see the address that it leads to. */
  function closeLink() {
    const link = line.at(-1)
    if (pieces !== line && link?.kind === 'link') {
      const words = pieces.map((piece) => (piece.kind === 'text' ? piece.text : ' ')).join('')
      const site = siteOf(link.href)
      if (words.match(NAMED_ADDRESS)?.some((named) => siteOf(named) !== site)) {
        link.label = pieces.filter(({ kind }) => kind === 'image')
        link.label.push({ kind: 'text', text: link.href, style })
      }
    }
    pieces = line
  }

  /** A tag with nothing but an address. Answers where the line goes on. */
  function readAddress(kind: string, start: number): number {
    BARE_ADDRESS.lastIndex = start
    const [whole = '', address = '', ending] = BARE_ADDRESS.exec(text) ?? []
    if (ending?.toLowerCase() !== kind) return start
    if (!SAFE_HTTP_URL.test(address)) add(address)
    else if (kind === 'img' && images++ < MOST_IMAGES) pieces.push({ kind: 'image', src: address })
    else addLink(address)
    return start + whole.length
  }

  /** Answers where the line goes on behind a tag that ends at `end`. */
  function readTag(tag: string, end: number): number {
    const [, slash, name, value = ''] = /^(\/?)([^=]*)(?:=(.*))?$/s.exec(tag)!
    const kind = name!.trim().toLowerCase()
    const element = ELEMENTS.get(kind)
    // Addresses are marked everywhere before a line is sent. Any other bracket in code is code.
    if (isCode() && element !== 'code' && kind !== 'url') {
      add(`[${tag}]`)
      return end
    }

    const isWhole = (lastEnds.get(kind) ?? 0) >= end
    if (element) opened.set(element, Math.max(0, (opened.get(element) ?? 0) + (slash ? -1 : 1)))
    else if (kind === 'color') {
      if (slash) colors.pop()
      else if (isWhole && /^[#a-z\d]+$/i.test(value)) colors.push(value)
    } else if (kind === 'size') {
      if (slash) sizes.pop()
      else if (isWhole && /^\d{1,3}$/.test(value)) sizes.push(Math.min(48, Math.max(8, Number(value))))
    } else if (kind === 'url') {
      if (slash) closeLink()
      else if (!value) return readAddress(kind, end)
      else if (isWhole) openLink(value)
    } else if (!slash) {
      if (kind === 'img') return readAddress(kind, end)
      if (kind === 'br') pieces.push({ kind: 'break' })
      if (/^hr\s*\/?$/.test(kind)) pieces.push({ kind: 'rule' })
    }
    const elements = [...opened].filter(([, times]) => times > 0).map(([element]) => element)
    style = { elements, color: colors.at(-1), fontSize: sizes.at(-1) }
    return end
  }

  const tokens = new RegExp(TOKEN)
  let end = 0
  for (let read = 0; read < MOST_TOKENS; read++) {
    const found = tokens.exec(text)
    if (!found) break
    const { backslash, tag, url, emoticon, flag } = found.groups!
    const [token] = found
    add(text.slice(end, found.index))
    end = tokens.lastIndex
    if (tag && bbcode) end = readTag(tag, end)
    else if (url && detectUrls) {
      const address = bareAddress(url)
      addLink(address)
      end -= url.length - address.length
    } else if (flag && flags++ < MOST_FLAGS) pieces.push({ kind: 'flag', text: flag })
    else if (emoticon && emoticons && !isCode()) add(EMOTICONS.get(emoticon.replace('-', '')) ?? emoticon)
    else if (backslash && !isCode()) {
      // Those who write without BBCode send their brackets like this.
      add('[')
      end++
    } else add(token)
    tokens.lastIndex = end
  }
  add(text.slice(end))
  closeLink()
  return line
}
