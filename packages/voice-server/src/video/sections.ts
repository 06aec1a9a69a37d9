import type { Shared } from './messages.ts'
import type { Direction, PageSection } from './page-description.ts'
import type { Line } from './streams/contract.ts'

/** What somebody shares, as the relay has it. */
export type Broadcast = Shared & {
  /** None while the sender's page connects anew. Its viewers keep their places meanwhile. */
  line: Line | undefined
}

/** A part of the connection to a page: one stream there, and one back. */
export type Section = PageSection & {
  /** Under which the page gets whatever is shown here. */
  ssrc: number
  /** A picture and its sound that have the same are played in time with each other. */
  streamName: string
  /** Whose the page believes it to be. */
  assigned: Broadcast | undefined
  shown: { from: Line; ssrc: number; end(): void } | undefined
}

/** A place for a picture with its sound. */
type Seat = { picture: Section; sound: Section | undefined; broadcast: Broadcast | undefined }

/** Higher than the number of any broadcast: clients hear of both in the same way. */
const FIRST_SSRC = 2 ** 31

export function createSections(described: PageSection[]): Section[] {
  const counts = { picture: 0, sound: 0 }
  return described.map((section, position) => {
    counts[section.kind] += 1
    return {
      ...section,
      ssrc: FIRST_SSRC + position,
      streamName: `stream-${counts[section.kind]}`,
      assigned: undefined,
      shown: undefined,
    }
  })
}

export function createSeats(sections: Section[]): Seat[] {
  const sounds = sections.filter(({ kind }) => kind === 'sound')
  return sections
    .filter(({ kind }) => kind === 'picture')
    .map((picture) => ({
      picture,
      sound: sounds.find(({ streamName }) => streamName === picture.streamName),
      broadcast: undefined,
    }))
}

/** The other side's view of it. */
export function turned(direction: Direction): Direction {
  if (direction === 'sendonly') return 'recvonly'
  return direction === 'recvonly' ? 'sendonly' : direction
}
