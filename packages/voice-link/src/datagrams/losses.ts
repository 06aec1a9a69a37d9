import type { Report } from './report.ts'

/** Of what older reports have told. It is forgotten within some seconds. */
const KEPT = 0.98
const KNOWN_AFTER_HOLES = 3

/** What one report after the other tells about the losses of late. */
export function createLosses() {
  let last: Report | undefined
  let sent = 0
  let lost = 0
  let holes = 0

  return {
    /** Answers how many more have got lost. One that comes late was missing in the report before. */
    follow(report: Report): number {
      const { highest, came, holes: allHoles } = last ?? report
      last = report
      const sentSince = report.highest - highest
      const lostSince = sentSince - ((report.came - came) | 0)
      sent = sent * KEPT + sentSince
      lost = Math.max(0, lost * KEPT + lostSince)
      holes = holes * KEPT + ((report.holes - allHoles) | 0)
      return lostSince
    },
    /** From 0 to 1. */
    get share() {
      return sent > 0 ? Math.min(1, lost / sent) : 0
    },
    /** How many usually get lost together. */
    get together() {
      return holes > KNOWN_AFTER_HOLES ? lost / holes : 1
    },
  }
}
