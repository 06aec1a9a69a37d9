import { createArrivals } from '../arrivals.ts'
import type { Line } from '../contract.ts'
import { createMissing } from '../missing.ts'
import { writeKeyFrameRequest, writeLost } from '../rtcp.ts'
import { createRtp, isRtcp, readRtp } from '../rtp.ts'
import { createVp8, readVp8 } from '../vp8.ts'

const TRANSPORT_NUMBER_ID = 5
const REPORT_MS = 100
const GIVES_UP_MS = 3000
const TAKEN_FOR_MS = 2000
/** Its clock has nothing in common with the relay's. */
const CLOCK_MS = 1_000_000

type Picture = {
  id: number
  base: number
  layer: number
  isSync: boolean
  isKey: boolean
  first?: number
  last?: number
  numbers: Set<number>
}

/** A place for a picture in a page: it hears all that the page gets, and shows what Chromium could decode. */
export function createViewer(ssrc: number) {
  const rtp = createRtp()
  const vp8 = createVp8()
  const arrivals = createArrivals()
  const scratch = Buffer.alloc(1600)
  const shownAt: number[] = []
  /** What comes twice is taken for an attack, and nobody hears of it. */
  const taken = new Map<number, number>()
  let pictures: Picture[] = []
  let shown: Picture | undefined
  let line: Line
  const tell = (bytes: number) => line.take(Buffer.from(scratch.subarray(0, bytes)))
  const missing = createMissing({
    ask: (numbers) => tell(writeLost(scratch, ssrc, numbers)),
    giveUp() {},
    giveUpAll() {},
  })

  function canShow(picture: Picture): boolean {
    if (!isWhole(picture)) return false
    if (picture.isKey) return true
    if (!shown) return false
    if (picture.layer === 0) return picture.base === ((shown.base + 1) & 0xff)
    return picture.base === shown.base && (picture.isSync || picture.id === ((shown.id + 1) & 0x7fff))
  }

  function pictureOfPacket(): Picture {
    const known = pictures.find(({ id }) => id === vp8.picture)
    if (known) return known
    const { picture: id, base, layer, isSync } = vp8
    const picture = { id, base, layer, isSync, isKey: false, numbers: new Set<number>() }
    pictures.push(picture)
    pictures.sort((one, other) => signed15(one.id - other.id))
    return picture
  }

  return {
    transportNumberId: TRANSPORT_NUMBER_ID,
    reportMs: REPORT_MS,
    shownAt,
    connect(to: Line): void {
      line = to
    },
    hear(packet: Buffer): void {
      if (isRtcp(packet) || !readRtp(packet, TRANSPORT_NUMBER_ID, rtp)) return
      const now = performance.now()
      if (rtp.ssrc !== ssrc) {
        arrivals.came(rtp.transportNumber, now + CLOCK_MS)
        return
      }
      if (now - (taken.get(rtp.number) ?? Number.NEGATIVE_INFINITY) < TAKEN_FOR_MS) return
      taken.set(rtp.number, now)
      arrivals.came(rtp.transportNumber, now + CLOCK_MS)
      missing.took(rtp.number, now)
      if (!readVp8(packet, rtp.payloadStart, rtp.payloadEnd, vp8)) return
      if (shown && signed15(vp8.picture - shown.id) <= 0) return
      const picture = pictureOfPacket()
      picture.numbers.add(rtp.number)
      if (vp8.beginsPicture) picture.first = rtp.number
      if (vp8.beginsKeyFrame) picture.isKey = true
      if (rtp.isLast) picture.last = rtp.number
      for (let next = pictures.find(canShow); next; next = pictures.find(canShow)) {
        shown = next
        shownAt.push(now)
        pictures = pictures.filter(({ id }) => signed15(id - next!.id) > 0)
      }
    },
    report(): void {
      missing.askAgain(performance.now())
      let bytes = arrivals.write(scratch, ssrc)
      for (; bytes > 0; bytes = arrivals.write(scratch, ssrc)) tell(bytes)
      if (performance.now() - (shownAt.at(-1) ?? 0) > GIVES_UP_MS) tell(writeKeyFrameRequest(scratch, ssrc))
    },
  }
}

function isWhole({ first, last, numbers }: Picture): boolean {
  return first !== undefined && last !== undefined && numbers.size === ((last - first) & 0xffff) + 1
}

const signed15 = (number: number) => (number << 17) >> 17
