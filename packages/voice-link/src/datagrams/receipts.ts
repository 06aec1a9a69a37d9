import { createLosses } from './losses.ts'
import { type Report, writeReport } from './report.ts'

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
      const report = { ...seen, echo: (seen.echo + Math.round(now - newestAt)) & 0xffff }
      losses.follow(report)
      return writeReport(body, report)
    },
  }
}
