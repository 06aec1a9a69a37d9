/** What counts in the text by which a page describes its connection. */
export type PageDescription = Secrets & {
  /** Of the header extension with transport-wide numbers, from 1 to 14. 0 if the page has none. */
  transportNumberId: number
  sections: PageSection[]
}
export type Secrets = { iceName: string; icePassword: string; fingerprint: string }

export type PageSection = {
  /** The name that both sides have for the section. */
  mid: string
  kind: 'picture' | 'sound'
  /** Only of sound. */
  isStereo: boolean
  ssrcs: number[]
  direction: Direction
}
export type Direction = 'sendrecv' | 'sendonly' | 'recvonly' | 'inactive'

export const TRANSPORT_NUMBERS = 'http://www.ietf.org/id/draft-holmer-rmcat-transport-wide-cc-extensions-01'

/** Pages have the same sound twice, under these numbers, and the one that they like better first. */
export const MONO = 111
export const STEREO = 112

const MOST_CHARACTERS = 100_000
const MOST_SECTIONS = 40
const MOST_SSRCS = 4

/** Undefined if this is no description that a page of ours would send. Only what is checked here goes any further. */
export function readPageDescription(text: string): PageDescription | undefined {
  if (text.length > MOST_CHARACTERS) return
  const sections: PageSection[] = []
  const found: Partial<Secrets> = {}
  let transportNumberId = 0

  for (const line of text.split('\n')) {
    // Without an end to look for, which could hold up everybody's pictures for seconds.
    const [, name = '', value = ''] = /^a=([a-z-]+):?(.*)/.exec(line) ?? []
    const section = sections.at(-1)
    if (line.startsWith('m=')) {
      const kind = line.startsWith('m=video') ? 'picture' : 'sound'
      const isStereo = line.includes(` ${STEREO} ${MONO}`)
      sections.push({ mid: '', kind, isStereo, ssrcs: [], direction: 'sendrecv' })
    } else if (name === 'ice-ufrag') found.iceName ??= /^[\w+/]{4,256}$/.exec(value)?.[0]
    else if (name === 'ice-pwd') found.icePassword ??= /^[\w+/]{22,256}$/.exec(value)?.[0]
    else if (name === 'fingerprint') found.fingerprint ??= /^sha-256 [\dA-F:]{95}$/i.exec(value)?.[0]
    else if (name === 'extmap' && value.endsWith(` ${TRANSPORT_NUMBERS}`)) {
      transportNumberId ||= Number(/^(\d|1[0-4])(?=[ /])/.exec(value)?.[0] ?? 0)
    } else if (!section) continue
    else if (name === 'mid') section.mid = /^\w{1,16}$/.exec(value)?.[0] ?? ''
    else if (name === 'ssrc') noteSsrc(section, Number(/^\d{1,10}(?= )/.exec(value)?.[0]))
    else if (isDirection(name)) section.direction = name
  }
  const { iceName, icePassword, fingerprint } = found
  const mids = new Set(sections.map(({ mid }) => mid))
  if (!iceName || !icePassword || !fingerprint) return
  if (sections.length === 0 || sections.length > MOST_SECTIONS) return
  if (mids.size < sections.length || mids.has('')) return
  return { iceName, icePassword, fingerprint, transportNumberId, sections }
}

function noteSsrc({ ssrcs }: PageSection, ssrc: number): void {
  if (ssrc > 0 && ssrc < 2 ** 32 && ssrcs.length < MOST_SSRCS && !ssrcs.includes(ssrc)) ssrcs.push(ssrc)
}

function isDirection(name: string): name is Direction {
  return name === 'sendrecv' || name === 'sendonly' || name === 'recvonly' || name === 'inactive'
}
