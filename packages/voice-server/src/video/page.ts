import { writeAnswer } from './answer.ts'
import { SCREEN_SOUND } from './messages.ts'
import type { PageDescription } from './page-description.ts'
import { type Broadcast, createSeats, createSections, type Section, turned } from './sections.ts'
import type { Allowance } from './streams/allowance.ts'
import { createLine } from './streams/line.ts'
import type { Port } from './transport.ts'

/** The connection to one client's page: what the page sends, and what it gets to see and hear. */
export type Page = ReturnType<typeof createPage>

export type PageNews = {
  /** The page gets this under the number from now on, or nothing. */
  assign(ssrc: number, broadcast: Broadcast | undefined, media: number): void
  overloaded(ssrc?: number): void
}

export function createPage(
  port: Port,
  address: string,
  first: PageDescription,
  news: PageNews,
  share?: Allowance,
) {
  const { iceName, transportNumberId } = first
  const sections = createSections(first.sections)
  const seats = createSeats(sections)
  let isConnected = false
  let version = 0

  const transport = port.connect(first, {
    opened() {
      isConnected = true
      settle()
    },
    received: (packet) => line.take(packet),
  })
  const line = createLine({ send: transport.send, transportNumberId, share, overloaded: news.overloaded })

  /** Brings what the page gets in line with what it should get. */
  function settle(): void {
    for (const { picture, sound, broadcast } of seats) {
      show(picture, broadcast, broadcast?.ssrc)
      if (sound) show(sound, broadcast, broadcast?.soundSsrc)
    }
  }

  function show(section: Section, broadcast: Broadcast | undefined, ssrc = 0): void {
    const wanted = ssrc > 0 ? broadcast : undefined
    const from = isConnected ? wanted?.line : undefined
    if (section.shown && (section.shown.from !== from || section.shown.ssrc !== ssrc)) {
      section.shown.end()
      section.shown = undefined
    }
    if (section.assigned !== wanted) {
      const { media } = (wanted ?? section.assigned)!
      section.assigned = wanted
      news.assign(section.ssrc, wanted, section.kind === 'sound' ? SCREEN_SOUND : media)
    }
    if (from && !section.shown) {
      const end = line.show({ from, ssrc, kind: section.kind, as: section.ssrc })
      section.shown = { from, ssrc, end }
    }
  }

  return {
    line,
    settle,

    /** Undefined if this does not go on from what the page has said before. */
    answer({ iceName: name, sections: described }: PageDescription): string | undefined {
      const isSame =
        name === iceName &&
        described.length === sections.length &&
        sections.every(({ mid }, position) => mid === described[position]!.mid)
      if (!isSame) return
      for (const [position, section] of sections.entries()) {
        const { direction, ssrcs, isStereo } = described[position]!
        Object.assign(section, { direction, ssrcs, isStereo })
      }
      version += 1
      return writeAnswer({
        ...transport.secrets,
        version,
        transportNumberId,
        address,
        port: port.port,
        // All that the page could ever get is open from the beginning, so it sees a picture as soon as it asks for it.
        sections: sections.map((section) => ({ ...section, direction: turned(section.direction) })),
      })
    },

    /** Whether the page has said that it sends this. */
    names: (ssrc: number, kind: Section['kind']) =>
      sections.some((section) => section.kind === kind && section.ssrcs.includes(ssrc)),

    /** False if the page has no place left. */
    watch(broadcast: Broadcast): boolean {
      if (seats.some((seat) => seat.broadcast === broadcast)) return true
      const seat = seats.find((seat) => !seat.broadcast)
      if (!seat) return false
      seat.broadcast = broadcast
      settle()
      return true
    },
    leave(broadcast: Broadcast): void {
      for (const seat of seats) if (seat.broadcast === broadcast) seat.broadcast = undefined
      settle()
    },

    end(): void {
      for (const { shown } of sections) shown?.end()
      line.end()
      transport.close()
    },
  }
}
