import { createLosses } from './losses.ts'

/** What the hearing end tells the other one, ten times a second while something comes. */
export type Report = {
  /** The highest number that has come. */
  highest: number
  /** How many have come, and how many times some were missing in between. */
  came: number
  holes: number
  /** The time of the newest one, as written in it, and how long ago it came. */
  echo: number
}

const REPORT_BYTES = 16

/** Notes what comes, for the next report. Times are in milliseconds, of which datagrams carry the last two bytes. */
export function createReceipts() {
  const seen: Report = { highest: 0, came: 0, holes: 0, echo: 0 }
  const losses = createLosses()
  let newestAt = 0
  let hasNews = false
  /** Since the newest voice. They are counted with the next one. */
  let others = 0

  return {
    losses,
    get hasNews() {
      return hasNews
    },

    note(number: number, sentAt: number, now: number): void {
      hasNews = true
      seen.came += 1
      if (number <= seen.highest) return
      if (number > seen.highest + 1 + others) seen.holes += 1
      seen.came += others
      others = 0
      seen.highest = number
      seen.echo = sentAt
      newestAt = now
    },

    /** Reports and words have numbers of the same row as voice: unnoted, each would pass for a voice that got lost. */
    noteOther(number: number): void {
      if (number < seen.highest) seen.came += 1
      else others += 1
    },

    write(body: Buffer, now: number): number {
      hasNews = false
      losses.follow({ ...seen })
      body.writeUIntBE(seen.highest, 0, 6)
      body.writeUInt32BE(seen.came % 2 ** 32, 6)
      body.writeUInt32BE(seen.holes % 2 ** 32, 10)
      body.writeUInt16BE((seen.echo + Math.round(now - newestAt)) & 0xffff, 14)
      return REPORT_BYTES
    },
  }
}

export function readReport(body: Buffer): Report | undefined {
  if (body.length !== REPORT_BYTES) return undefined
  return {
    highest: body.readUIntBE(0, 6),
    came: body.readUInt32BE(6),
    holes: body.readUInt32BE(10),
    echo: body.readUInt16BE(14),
  }
}
