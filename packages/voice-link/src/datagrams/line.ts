import { createReceipts } from './receipts.ts'
import { createRepeats } from './repeats.ts'
import { REPORT_BYTES, readReport } from './report.ts'
import { createRoad } from './road.ts'
import {
  createOpener,
  createSealer,
  HEAD_BYTES,
  Kind,
  type LineKeys,
  MOST_BYTES,
  SEAL_BYTES,
} from './seal.ts'
import { createThrift } from './thrift.ts'

/** Both ends look so often what there is to report, and whether what they sent has arrived. */
export const LOOK_EVERY_MS = 100
/** What is older belongs to something else, which is over. */
const SAID_AGAIN_WITHIN_MS = 200
const TIME_BYTES = 2
const FRAMES_BEGIN = HEAD_BYTES + TIME_BYTES
/** Behind them there is room for a report. */
const FRAMES_END = MOST_BYTES - SEAL_BYTES - REPORT_BYTES

/** A frame as the stream carries it, and what the same person has said just before it, the newest first. */
export type Said<Listeners> = { frame: Buffer; listeners: Listeners; before: Before<Listeners>[] }
type Before<Listeners> = { frame: Buffer; listeners: Listeners; saidAt: number }

/** What a line needs of its end. */
type LineEnd<Listeners> = {
  /** Where the next datagram is written. It leaves with `send`. */
  room(): Buffer
  send(bytes: number): void
  /** Whether the other end was meant to hear what these could hear. */
  isAmong(listeners: Listeners): boolean
  stream(frame: Buffer): void
  /** What was said in the last half second, these frames included, and the other end was meant to hear. */
  lately(): Iterable<Buffer>
}

export type Line<Listeners> = ReturnType<typeof createLine<Listeners>>

/**
 * One end of the datagrams between a client and the server. It decides what goes by them, what goes along again, and
 * when voice takes the stream instead.
 */
export function createLine<Listeners>(keys: LineKeys, end: LineEnd<Listeners>, begunAt: number) {
  const sealer = createSealer(keys)
  const open = createOpener(keys)
  const road = createRoad()
  const receipts = createReceipts()
  const repeats = createRepeats(begunAt)
  const thrift = createThrift()
  let highestReported = 0
  /** For what goes in the same datagram. */
  let waiting: Said<Listeners>[] = []
  let waitingSince = 0

  function send(datagram: Buffer, kind: number, bodyBytes: number): void {
    end.send(sealer.seal(datagram, kind, bodyBytes))
  }

  /** Datagrams of voice carry their time, which comes back with the reports. On a weak line a report goes along. */
  function sendVoice(datagram: Buffer, framesEnd: number, now: number): void {
    datagram.writeUInt16BE(Math.round(now) & 0xffff, HEAD_BYTES)
    const hasReport = thrift.waitMs > 0 && receipts.hasNews
    const reportBytes = hasReport ? receipts.write(datagram.subarray(framesEnd), now) : 0
    const kind = hasReport ? Kind.voiceAndReport : Kind.voice
    send(datagram, kind, framesEnd + reportBytes - HEAD_BYTES)
    road.sent(sealer.number, now)
  }

  function knock(now: number): void {
    sendVoice(end.room(), FRAMES_BEGIN, now)
  }

  function sendFrames(said: readonly Said<Listeners>[], now: number): void {
    const steps = thrift.mayRepeat(repeats.losses.share) ? repeats.steps(now, said.length > 1) : []
    let datagram = end.room()
    let at = FRAMES_BEGIN
    for (const { frame, before, listeners } of said) {
      if (FRAMES_BEGIN + frame.length > FRAMES_END) {
        if (road.isOpen) end.stream(frame)
        continue
      }
      if (at + frame.length > FRAMES_END) {
        sendVoice(datagram, at, now)
        datagram = end.room()
        at = FRAMES_BEGIN
      }
      const isBehind = said.some((one) => one.frame === before[0]?.frame)
      const again = (isBehind ? [] : steps)
        .map((step) => before[step - 1])
        .filter((one) => one && (one.listeners === listeners || end.isAmong(one.listeners)))
      const bytes = again.reduce((sum, one) => sum + one!.frame.length, frame.length)
      if (again.length > 0 && at + bytes <= FRAMES_END && repeats.haveRoom(bytes, now)) {
        for (const one of again) at += one!.frame.copy(datagram, at)
      } else repeats.haveRoom(frame.length, now)
      at += frame.copy(datagram, at)
    }
    if (at > FRAMES_BEGIN) sendVoice(datagram, at, now)
  }

  function sendWaiting(now: number): void {
    if (waiting.length === 0 || now - waitingSince < thrift.waitMs) return
    const said = waiting
    waiting = []
    sendFrames(said, now)
  }

  function takeStreamIfNeeded(now: number): boolean {
    const hasClosed = road.closes(now)
    if (hasClosed) for (const frame of end.lately()) end.stream(frame)
    return hasClosed
  }

  /** Reports may overtake each other. Only what has been sent can have come. */
  function hearReport(body: Buffer, now: number): void {
    const report = readReport(body)
    if (!report || report.highest <= highestReported || report.highest > sealer.number) return
    highestReported = report.highest
    road.reported(report, now)
    repeats.reported(report, now)
    thrift.reported(road.roundTripMs, now, repeats.losses.share)
  }

  return {
    /** Sends what has just been said, by the road that works. */
    say(said: readonly Said<Listeners>[], now: number): void {
      if (!takeStreamIfNeeded(now) && !road.isOpen) for (const { frame } of said) end.stream(frame)
      if (!road.isWorthTrying(now)) return
      if (waiting.length === 0) waitingSince = now
      waiting.push(...said)
      sendWaiting(now)
    },

    /** Once more, if datagrams arrive: nothing follows that would carry it along. */
    sayAgain(said: Said<Listeners>, now: number): void {
      if (road.isOpen) sendFrames([...new Set([...waiting.splice(0), said])], now)
    },

    /** Lets the other end, and the routers on the way, know that we are here. */
    knock,

    send(kind: number, body: Uint8Array): void {
      const datagram = end.room()
      datagram.set(body, HEAD_BYTES)
      send(datagram, kind, body.length)
    },

    /** Answers what the other end has sent, once. Voice comes as frames in a row, and reports are dealt with. */
    receive(datagram: Buffer, now: number): { kind: number; body: Buffer } | undefined {
      const opened = open(datagram)
      if (!opened) return undefined
      const { kind, number, body } = opened
      const voiceEnd = kind === Kind.voiceAndReport ? body.length - REPORT_BYTES : body.length
      if ((kind === Kind.voice || kind === Kind.voiceAndReport) && voiceEnd >= TIME_BYTES) {
        receipts.note(number, body.readUInt16BE(0), now)
        hearReport(body.subarray(voiceEnd), now)
        return { kind: Kind.voice, body: body.subarray(TIME_BYTES, voiceEnd) }
      }
      receipts.noteOther(number)
      if (kind === Kind.report) hearReport(body, now)
      return { kind, body }
    },

    /** Answers whether it needs another look. */
    look(now: number): boolean {
      const hasHeard = receipts.hasNews
      if (hasHeard && waiting.length === 0) {
        const datagram = end.room()
        send(datagram, Kind.report, receipts.write(datagram.subarray(HEAD_BYTES), now))
      }
      sendWaiting(now)
      if (!takeStreamIfNeeded(now) && road.asksAgain(now)) knock(now)
      return hasHeard || waiting.length > 0 || road.isWaiting(now)
    },

    /** The other end has shown that it is there, maybe at a new address. */
    tryAgain(now: number): void {
      road.tryAgain(now)
      knock(now)
    },

    /** How much of its usual size speech may have. */
    get speechSize() {
      return thrift.speechSize
    },

    /** How much has got lost lately on the way there and on the way here, from 0 to 1. */
    get lossShares(): { there: number; here: number } {
      return { there: repeats.losses.share, here: receipts.losses.share }
    },
  }
}

/** Remembers what one person has said last, since it goes along with what follows. */
export function createMemory<Listeners>() {
  let last: Before<Listeners>[] = []
  return (frame: Buffer, listeners: Listeners, now: number): Said<Listeners> => {
    const before = last.filter(({ saidAt }) => now - saidAt < SAID_AGAIN_WITHIN_MS)
    last = [{ frame, listeners, saidAt: now }, ...before].slice(0, 3)
    return { frame, listeners, before }
  }
}
