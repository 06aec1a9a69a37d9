import { writeMost } from './rtcp.ts'
import { scratch, written } from './scratch.ts'
import type { Source } from './source.ts'

const TELL_AGAIN_MS = 1000
const MUCH_LESS = 0.9
/** Below it, fewer pictures are better than worse ones. */
const LEAST = 150_000
const NO_LIMIT = 1_000_000_000

/**
 * Asks a page to send no more than somebody who watches can get. So where all lines are weak, pictures get worse but go
 * on moving, and one good line is enough for good pictures.
 */
export function createMost(send: (message: Buffer) => void) {
  let told = NO_LIMIT
  let toldAt = 0
  let isLimited = false

  return (sources: Iterable<Source>, now: number): void => {
    let agreed = 0
    let useful = 0
    for (const source of sources) {
      agreed += source.bitrate
      useful += source.usefulBitrate()
    }
    isLimited ||= useful < agreed
    const most = useful < agreed ? Math.max(LEAST, useful) : NO_LIMIT
    // Whatever was told once holds until the page hears something else, and that may get lost.
    if (!isLimited || (now - toldAt < TELL_AGAIN_MS && most > told * MUCH_LESS && most <= told)) return
    told = most
    toldAt = now
    send(written(writeMost(scratch, most)))
  }
}
