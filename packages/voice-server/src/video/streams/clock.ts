export const TICKS_PER_MS = { picture: 90, sound: 48 }

/** Which moment of the sender's clock, in seconds and 2^-32 seconds, a timestamp stands for. */
export type Clock = { seconds: number; fraction: number; timestamp: number }

/** The same clock some time later. */
export function advanceClock(clock: Clock, ms: number, ticksPerMs: number): Clock {
  const seconds = clock.fraction / 2 ** 32 + ms / 1000
  return {
    seconds: (clock.seconds + Math.floor(seconds)) >>> 0,
    fraction: Math.floor((seconds % 1) * 2 ** 32),
    timestamp: (clock.timestamp + Math.round(ms * ticksPerMs)) >>> 0,
  }
}
