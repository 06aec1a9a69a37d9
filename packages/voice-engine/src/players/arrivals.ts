import type { HeardFrame } from '../messages.ts'
import { DEFAULT_JITTER_LATENCY_MS } from './jitter-defaults.ts'

/** Ten seconds of speech. */
const REMEMBERED_FRAMES = 500
/** While a line is new. */
const NEW_LATENCY_MS = 60
/** For a stream that never falters. */
const SHORT_LATENCY_MS = 100
const KNOWN_AFTER_FRAMES = 25
const SPARE_MS = 5
/** Speakers take frames in blocks of 10 ms. */
const LEAST_LATENCY_MS = 15

/** A word comes with what was heard before it, and all that comes as quickly says nothing about the line. */
const AT_ONCE_MS = 15

/** When only some reports get lost, the stream stands in for a moment. Nobody waits as long as streams need for that. */
const STAND_IN_FRAMES = 50

/** A packet that gets lost holds up a stream for longer. */
const CALM_MS = 50
/** A minute of speech. Even where only one packet in a thousand gets lost, one has shown by then. */
const CALM_FRAMES = 3000

/** Clocks differ by up to 0.1 %: what was the fastest counts for one or two seconds. */
const FASTEST_FOR_MS = 1000

/** How evenly the frames of one person arrive, and how long they are to wait for the slowest of them. */
export function createArrivals() {
  /** How much later than the fastest the last datagrams came. */
  const delays = new Float32Array(REMEMBERED_FRAMES)
  let datagrams = 0
  let datagramLatencyMs = NEW_LATENCY_MS
  let calmFrames = 0
  /** In a row. Until the first datagram there is nothing else. */
  let streamed = Infinity

  // Our time less the speaker's, of the fastest frames.
  let fastest = Infinity
  let fastestBefore = Infinity
  let since = -Infinity
  let beganAt = -Infinity
  let cameAtOnceUntil = -Infinity

  function findFastest(offset: number, now: number): void {
    if (now - since > FASTEST_FOR_MS) {
      fastestBefore = now - since > 2 * FASTEST_FOR_MS ? Infinity : fastest
      fastest = Infinity
      since = now
    }
    fastest = Math.min(fastest, offset)
  }

  /** How long a frame would have waited by now if it had come as fast as any. */
  const waitedMs = (spokenAt: number, now: number) => now - spokenAt - Math.min(fastest, fastestBefore)

  return {
    waitedMs,

    note(road: HeardFrame['road'], spokenAt: number, now: number): void {
      if (since === -Infinity) beganAt = now
      if (now - beganAt < AT_ONCE_MS) cameAtOnceUntil = Math.max(cameAtOnceUntil, spokenAt)
      findFastest(now - spokenAt, now)
      const delayMs = waitedMs(spokenAt, now)
      if (road === 'stream') {
        streamed += 1
        calmFrames = delayMs < CALM_MS ? calmFrames + 1 : 0
        return
      }
      streamed = 0
      if (spokenAt <= cameAtOnceUntil) return
      delays[datagrams % REMEMBERED_FRAMES] = delayMs
      datagrams += 1
      // Whether it has become better may show a little later. There are many people, and many frames.
      const isWorse = delayMs + SPARE_MS > datagramLatencyMs
      if (datagrams < KNOWN_AFTER_FRAMES || (!isWorse && datagrams % KNOWN_AFTER_FRAMES > 0)) return
      const neededMs = secondLargest(delays) + SPARE_MS
      // Longer waits are not worth it: people may choose one, and else a gap now and then is better.
      datagramLatencyMs = Math.max(LEAST_LATENCY_MS, Math.min(neededMs, DEFAULT_JITTER_LATENCY_MS))
    },

    /** What people say next has nothing to do with the time before. */
    endRun(): void {
      since = -Infinity
    },

    latencyMs(): number {
      if (streamed <= STAND_IN_FRAMES) return datagramLatencyMs
      return calmFrames < CALM_FRAMES ? DEFAULT_JITTER_LATENCY_MS : SHORT_LATENCY_MS
    },
  }
}

function secondLargest(values: Float32Array): number {
  let largest = 0
  let second = 0
  for (const value of values) {
    if (value <= second) continue
    second = Math.min(value, largest)
    largest = Math.max(value, largest)
  }
  return second
}
