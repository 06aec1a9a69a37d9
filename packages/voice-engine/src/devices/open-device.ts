/*
 * Gives a stream a state, and a time limit for opening and starting. While it runs, a timer counts
 * up and `noteBlock` sets the count back, so whoever gets the blocks must report them or the
 * device counts as stalled. `starting` holds the promise of the current start, and being null
 * tells a late one that it was stopped.
 */
import type { Stream } from '../device.ts'
import type { StreamStatus } from '../messages.ts'

const RECORDER_START_TIMEOUT_MS = 5000
const CHECK_EVERY_MS = 1000
/** Less can be a headset that changes its mode. */
const STALLED_AFTER_CHECKS = 3

export type OpenDevice = Readonly<StreamStatus> & {
  isExclusive: boolean
  /** Settles when it runs. */
  start(): Promise<void>
  stop(): void
  close(): void
  /** A block has come. */
  noteBlock(): void
}

/** Follows a stream that may hang at any step. `name` is "recorder" or "playback". */
export async function openDevice(
  deviceId: string,
  name: string,
  opening: Promise<Stream>,
  changed: (device: OpenDevice) => void,
): Promise<OpenDevice> {
  const stream = await inTime(opening, name).catch((error) => {
    // The time limit does not end the opening itself. A stream that comes late belongs to nobody,
    // so it is closed here.
    opening.then(
      (late) => late.close(),
      () => {},
    )
    throw error
  })
  let state: StreamStatus['state'] = 'resting'
  let starting: Promise<void> | null = null
  let checks: NodeJS.Timeout | undefined
  let checksWithoutBlock = 0

  function enter(to: StreamStatus['state']): void {
    if (state === to) return
    state = to
    // Checks run only in the running state, and begin from zero each time it is entered.
    clearInterval(checks)
    checksWithoutBlock = 0
    if (state === 'running') checks = setInterval(check, CHECK_EVERY_MS).unref()
    changed(device)
  }

  /** Counting them tells a silence from a sleep of the whole machine. */
  function check(): void {
    checksWithoutBlock += 1
    // The fourth check without a block is too many, which is between 3 and 4 seconds after the
    // last one.
    if (checksWithoutBlock > STALLED_AFTER_CHECKS) enter('stalled')
  }

  async function start(): Promise<void> {
    try {
      await inTime(stream.start(), name)
      if (starting) enter('running')
    } catch (error) {
      if (starting) enter('stalled')
      // Otherwise the next `start` would get this failed promise again instead of a new try.
      starting = null
      throw error
    }
  }

  const device: OpenDevice = {
    deviceId,
    isExclusive: stream.isExclusive ?? false,
    // A getter, so that it shows the state of the moment. A spread copy would keep an old one.
    get state() {
      return state
    },
    start() {
      // Repeated calls share one start, even when it has long been running.
      starting ??= start()
      return starting
    },
    stop() {
      starting = null
      stream.stop()
      enter('resting')
    },
    close() {
      // Closing does not enter another state, so `changed` is not called and the timer must be
      // cleared here.
      clearInterval(checks)
      starting = null
      stream.close()
    },
    noteBlock() {
      checksWithoutBlock = 0
      // A stalled device that gives sound again has recovered. A late block after a stop does not
      // wake a resting one.
      if (state === 'stalled') enter('running')
    },
  }
  return device
}

/**
 * Only the waiting ends after the limit, while the work goes on. The timer is cleared either way
 * and does not keep the program alive.
 */
async function inTime<Result>(work: Promise<Result>, name: string): Promise<Result> {
  const limit = Promise.withResolvers<never>()
  const timer = setTimeout(
    () => limit.reject(new Error(`${name} start timed out after ${RECORDER_START_TIMEOUT_MS}ms`)),
    RECORDER_START_TIMEOUT_MS,
  ).unref()
  try {
    return await Promise.race([work, limit.promise])
  } finally {
    clearTimeout(timer)
  }
}
