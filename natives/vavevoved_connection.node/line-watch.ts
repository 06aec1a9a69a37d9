import { LOOK_EVERY_MS, networkAddresses } from '@brondal/native-bridge/network.ts'

const ASK_AFTER_MS = 1000
const SILENT_AFTER_MS = 2000
/** By then, what has waited for a line has come. */
const CATCHES_UP_WITHIN_MS = 1000
/** No timer comes so late unless everything has stood still. */
const STOOD_STILL_MS = 2000
/** If a connection ends so soon after a change, that has ended it. */
const CHANGE_COUNTS_MS = 5000

/** How things are at one moment. */
export type Look = {
  /** Counts on evenly. In some systems it stands still while the computer sleeps. */
  now: number
  /** The time of day. */
  clock: number
  /** The addresses that the computer has in its networks. */
  addresses: string[]
  /** How long nothing has come, by the stream alone and by any road. */
  streamSilentMs: number
  silentMs: number
}

type LineChange = 'lost in sleep' | 'network changed'

type Road = { readonly silentMs: number; ask(): void }

/** Looks after the line to a server. */
export function watchLine(
  ownAddress: string,
  { stream, datagrams }: { stream: Road; datagrams: Road },
  { silenceChanged, lost }: { silenceChanged(isSilent: boolean, isBehind: boolean): void; lost(): void },
) {
  let clock = Date.now()
  const rules = createLineWatch(ownAddress, { clock, addresses: networkAddresses() })
  let last = { isSilent: false, isBehind: false }

  function look(): void {
    clock = Date.now()
    const streamSilentMs = stream.silentMs
    const silentMs = Math.min(streamSilentMs, datagrams.silentMs)
    const now = performance.now()
    const found = rules.look({
      now,
      clock,
      addresses: networkAddresses(),
      streamSilentMs,
      silentMs,
    })
    if (found.asks) stream.ask()
    // After a dead spell, they get through long before the stream does.
    if (found.asks && streamSilentMs > SILENT_AFTER_MS) datagrams.ask()
    const { isSilent, isBehind } = found
    if (isSilent !== last.isSilent || isBehind !== last.isBehind) silenceChanged(isSilent, isBehind)
    last = { isSilent, isBehind }
    if (found.isLost) lost()
  }

  const timer = setInterval(look, LOOK_EVERY_MS)
  return {
    /** To be called before something is read: it may be the first after a sleep. */
    hears(): void {
      if (Date.now() - clock > STOOD_STILL_MS) look()
    },
    /** Answers what has ended the connection, if something here did. */
    end(): LineChange | undefined {
      clearInterval(timer)
      // The end may be the first that is heard after a sleep.
      look()
      return rules.causeOfEnd(performance.now())
    },
  }
}

/**
 * Finds out when nobody answers any more, and when a connection cannot come back, which the system itself notices after
 * a quarter of an hour. A line that is only dead for a while comes back by itself.
 */
export function createLineWatch(ownAddress: string, begun: Pick<Look, 'clock' | 'addresses'>) {
  const isInNetwork = begun.addresses.includes(ownAddress)
  let last = begun
  let change: { at: number; what: LineChange } | undefined
  /** When nothing got through, for the last time. */
  let cutOffAt = -Infinity
  let behindUntil = -Infinity

  function changeSince({ clock, addresses }: Look): LineChange | undefined {
    const before = last
    last = { clock, addresses }
    if (clock - before.clock > STOOD_STILL_MS) return 'lost in sleep'
    if (addresses.length === 0 || addresses.join() === before.addresses.join()) return undefined
    const isBack = before.addresses.length === 0 && addresses.includes(ownAddress)
    // After a sleep, the server can answer only from now on.
    return isBack ? change?.what : 'network changed'
  }

  return {
    /** `isBehind`: what the server says may have happened long ago. */
    look(look: Look): { isSilent: boolean; isBehind: boolean; asks: boolean; isLost: boolean } {
      const { now, addresses, streamSilentMs, silentMs } = look
      const isSilent = silentMs > SILENT_AFTER_MS
      const what = changeSince(look)
      if (isSilent || what === 'lost in sleep') cutOffAt = now
      // The stream may come back long after the datagrams.
      if (streamSilentMs >= now - cutOffAt) behindUntil = now + CATCHES_UP_WITHIN_MS
      if (what) change = { at: now, what }
      const changedMs = change ? now - change.at : 0
      const hasAnswered = streamSilentMs < changedMs
      if (hasAnswered && changedMs > CHANGE_COUNTS_MS) change = undefined
      const isGone = isInNetwork && !addresses.includes(ownAddress)
      return {
        isSilent,
        isBehind: now < behindUntil,
        asks: !!what || silentMs > ASK_AFTER_MS,
        // A new network has a moment to find its ways. Without any, the old one may come back.
        isLost: !what && addresses.length > 0 && (isGone || (!hasAnswered && changedMs > SILENT_AFTER_MS)),
      }
    },

    /** What has ended the connection, if something here did. */
    causeOfEnd: (now: number): LineChange | undefined =>
      change && now - change.at < CHANGE_COUNTS_MS ? change.what : undefined,
  }
}
