const MOST = 200
const LONG_PAST = 1000
const TRIES = 10
const LOOK_AGAIN_MS = 10
const USUAL_ROUND_MS = 60
const SHORTEST_ROUND_MS = 20
const LONGEST_ROUND_MS = 400
const FOLLOW = 0.2
/** An answer may still be on its way when the usual time is over. */
const PATIENCE = 1.5

type Gap = { number: number; askedAt: number; tries: number }

type Handlers = {
  /** Oldest first. */
  ask(numbers: number[]): void
  /** Nothing will come any more. */
  giveUp(number: number): void
  /** So much is missing that it cannot be brought back in time. A new key frame is sooner there. */
  giveUpAll(): void
}

/** Asks for the packets of a stream that are missing, until they come or it is too late. */
export function createMissing({ ask, giveUp, giveUpAll }: Handlers) {
  let gaps: Gap[] = []
  let newest = -1
  let lookedAt = 0
  let roundMs = USUAL_ROUND_MS

  function fill(number: number, now: number): void {
    const place = gaps.findIndex((gap) => gap.number === number)
    if (place < 0) return
    const [gap] = gaps.splice(place, 1)
    if (gap!.tries === 1) roundMs += (now - gap!.askedAt - roundMs) * FOLLOW
  }

  function askAgain(now: number): void {
    if (gaps.length === 0) return
    lookedAt = now
    const wait = Math.min(LONGEST_ROUND_MS, Math.max(SHORTEST_ROUND_MS, roundMs * PATIENCE))
    const due = gaps.filter(({ tries, askedAt }) => tries === 0 || now - askedAt >= wait)
    const hopeless = due.filter(({ tries }) => tries === TRIES)
    gaps = gaps.filter((gap) => !hopeless.includes(gap))
    for (const gap of due) {
      gap.tries += 1
      gap.askedAt = now
    }
    const toAskFor = due.filter((gap) => !hopeless.includes(gap))
    if (toAskFor.length > 0) ask(toAskFor.map(({ number }) => number))
    for (const { number } of hopeless) giveUp(number)
  }

  return {
    askAgain,
    get newest() {
      return newest
    },
    isLongPast: (number: number) => newest >= 0 && signed16(newest - number) > LONG_PAST,
    /** How many are missing between the newest and this one. */
    before: (number: number) => (newest < 0 ? 0 : signed16(number - newest) - 1),

    took(number: number, now: number): void {
      const ahead = newest < 0 ? 1 : signed16(number - newest)
      if (ahead <= 0) {
        if (gaps.length > 0) fill(number, now)
        return
      }
      const first = newest + 1
      newest = number
      if (ahead === 1) {
        if (gaps.length > 0 && now - lookedAt >= LOOK_AGAIN_MS) askAgain(now)
        return
      }
      if (ahead + gaps.length > MOST) {
        gaps = []
        giveUpAll()
      }
      if (ahead > MOST) return
      for (let step = 0; step < ahead - 1; step += 1) {
        gaps.push({ number: (first + step) & 0xffff, askedAt: 0, tries: 0 })
      }
      askAgain(now)
    },
  }
}

const signed16 = (number: number) => (number << 16) >> 16
