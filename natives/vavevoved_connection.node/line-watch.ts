import { isIPv6, type Socket } from 'node:net'
import { LOOK_EVERY_MS, networkAddresses, ownAddressTowards } from '@brondal/native-bridge/network.ts'

const ASK_AFTER_MS = 1000
const SILENT_AFTER_MS = 2000
/** By then, what has waited for a line has come. */
const CATCHES_UP_WITHIN_MS = 1000
/** No timer comes so late unless everything has stood still. */
const STOOD_STILL_MS = 2000
/** By then, a server that is there has answered in the new network, even while files go up. */
const SETTLES_WITHIN_MS = 8000

/** How things are at one moment. */
export type Look = {
  /** Counts on evenly. In some systems it stands still while the computer sleeps. */
  now: number
  /** The time of day. */
  clock: number
  /** The addresses that the computer has in its networks. */
  addresses: string[]
  /** The one from which it reaches the server now. Empty without a way there. */
  way: string
  /** When nothing leads there: the one from which the other kind of addresses leads outside. */
  otherWay: string
  /** The server has read what was sent before. What comes from it shows only one half of the line. */
  readUntil: number
  /** How long nothing has come, by the stream alone and by any road. */
  streamSilentMs: number
  silentMs: number
}

type LineChange = 'lost in sleep' | 'network changed'

type Road = { readonly silentMs: number; ask(): void }

/** Looks after the line to a server. */
export function watchLine(
  { localAddress, remoteAddress, remotePort }: Socket,
  { stream, datagrams }: { stream: Road & { readonly readUntil: number }; datagrams: Road },
  { silenceChanged, lost }: { silenceChanged(isSilent: boolean, isBehind: boolean): void; lost(): void },
) {
  let clock = Date.now()
  const rules = createLineWatch(localAddress!, { clock, addresses: networkAddresses() })
  let last = { isSilent: false, isBehind: false }
  /** Somewhere outside. Nothing is sent there. */
  const otherKind = isIPv6(remoteAddress!) ? '192.0.2.1' : '2001:db8::1'

  function look(): void {
    clock = Date.now()
    const streamSilentMs = stream.silentMs
    const silentMs = Math.min(streamSilentMs, datagrams.silentMs)
    const now = performance.now()
    const way = ownAddressTowards(remoteAddress!, remotePort!)
    const found = rules.look({
      now,
      clock,
      addresses: networkAddresses(),
      way,
      otherWay: way ? '' : ownAddressTowards(otherKind, remotePort!),
      readUntil: stream.readUntil,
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
      return rules.causeOfEnd()
    },
  }
}

/**
 * Finds out when nobody answers any more, and when a connection cannot come back, which the system itself notices after
 * a quarter of an hour. A line that is only dead for a while comes back by itself.
 */
export function createLineWatch(ownAddress: string, begun: Pick<Look, 'clock' | 'addresses'>) {
  const isInNetwork = begun.addresses.includes(ownAddress)
  let last = { clock: begun.clock, way: ownAddress }
  let change: { at: number; what: LineChange } | undefined
  /** When nothing got through, for the last time. */
  let cutOffAt = -Infinity
  let behindUntil = -Infinity
  /** The addresses in the network that led to the server. A phone or a tunnel that comes later is another one. */
  let known = begun.addresses
  /** Another network may have only the other kind of addresses, or the own one takes longer to come back. */
  let elsewhereSince = Infinity

  function changeSince({ clock, way }: Look): LineChange | undefined {
    const before = last
    last = { clock, way }
    if (clock - before.clock > STOOD_STILL_MS) return 'lost in sleep'
    if (!way || way === before.way) return undefined
    // After a sleep, the server can answer only from now on.
    return way === ownAddress ? change?.what : 'network changed'
  }

  return {
    /** `isBehind`: what the server says may have happened long ago. */
    look(look: Look): { isSilent: boolean; isBehind: boolean; asks: boolean; isLost: boolean } {
      const { now, addresses, way, otherWay, readUntil, streamSilentMs, silentMs } = look
      const isSilent = silentMs > SILENT_AFTER_MS
      const what = changeSince(look)
      if (isSilent || what === 'lost in sleep') cutOffAt = now
      // The stream may come back long after the datagrams.
      if (streamSilentMs >= now - cutOffAt) behindUntil = now + CATCHES_UP_WITHIN_MS
      if (what) change = { at: now, what }
      const changedMs = change ? now - change.at : 0
      const hasAnswered = !change || readUntil >= change.at
      // What a server that still knows us has said during a sleep comes at once.
      const isForgotten = change?.what === 'lost in sleep' && streamSilentMs >= changedMs
      const lostAfterMs = isForgotten ? SILENT_AFTER_MS : SETTLES_WITHIN_MS
      if (hasAnswered && changedMs > SETTLES_WITHIN_MS) change = undefined
      if (addresses.includes(way) && look.clock - begun.clock < SETTLES_WITHIN_MS) known = addresses
      const isElsewhere = addresses.includes(otherWay) && readUntil < elsewhereSince
      elsewhereSince = isElsewhere ? Math.min(elsewhereSince, now) : Infinity
      // At home, a router that has lost one kind of addresses often finds it again.
      const isAtHome = known.some((address) => networkOf(address) === networkOf(otherWay))
      const comesBackWithinMs = isAtHome ? 2 * SETTLES_WITHIN_MS : SETTLES_WITHIN_MS
      const isGone = isInNetwork && way !== ownAddress && !addresses.includes(ownAddress)
      // The old network may stay for a while beside the new one.
      if (way && isGone) change ??= { at: now, what: 'network changed' }
      return {
        isSilent,
        isBehind: now < behindUntil,
        asks: !!what || silentMs > ASK_AFTER_MS,
        // A new network has a moment to find its ways. Without any, the old one may come back.
        isLost:
          now - elsewhereSince >= comesBackWithinMs ||
          (!what && way !== '' && (isGone || (!hasAnswered && changedMs > lostAfterMs))),
      }
    },

    /** What has ended the connection, if something here did. */
    causeOfEnd: (): LineChange | undefined => (elsewhereSince < Infinity ? 'network changed' : change?.what),
  }
}

/** Systems give themselves a new private address each time, and keep only where it begins. */
const networkOf = (address: string) => address.split(':', 4).join(':')
