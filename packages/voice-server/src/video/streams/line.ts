import { createAllowance } from './allowance.ts'
import { createArrivals } from './arrivals.ts'
import type { Line, LineOptions, ShownStream } from './contract.ts'
import { createMost } from './most.ts'
import { createRoad } from './road.ts'
import { type RtcpReader, readRtcp, writeEcho } from './rtcp.ts'
import { createRtp, isRtcp, readRtp, uint32 } from './rtp.ts'
import { scratch, written } from './scratch.ts'
import { createSection, type Section } from './section.ts'
import { createShare } from './share.ts'
import { createSource, type Source } from './source.ts'

const TICK_MS = 50
const IDLE_AFTER_MS = 2000
/** For what a page says about packets. */
const REMARK_BYTES_PER_SECOND = 50_000
/** Black pictures come where a page shares nothing, and for some seconds what it no longer shares. */
const UNWANTED = { bytesPerSecond: 50_000, atOnce: 10_000_000 }
/** With less left of its share, a page is asked for no key frame. */
const KEY_FRAME_ROOM_BYTES = 1_000_000
/** Each packet is work for everybody who watches, however small it is. */
const LEAST_COUNTED_BYTES = 400
/** Sound never waits, so more than pages send would fill the line of everybody who hears it. */
const SOUND_BYTES_PER_SECOND = 70_000
/** Far more than a page has. The encryption forgets none of them, and goes through all for each packet. */
const MOST_SSRCS = 1000
const TELL_AGAIN_MS = 1000

const sourcesOf = new WeakMap<Line, Map<number, Source>>()

/** See the contract. What a page sends is a source, and what it sees or hears a section. */
export function createLine(options: LineOptions): Line {
  const { send, transportNumberId, share = createShare(), overloaded } = options
  const sources = new Map<number, Source>()
  const sections = new Map<number, Section>()
  const road = createRoad(options)
  const arrivals = createArrivals()
  const tellMost = createMost(send)
  const remarks = createAllowance(REMARK_BYTES_PER_SECOND)
  const unwanted = createAllowance(UNWANTED.bytesPerSecond, UNWANTED.atOnce)
  const sound = createAllowance(SOUND_BYTES_PER_SECOND)
  const ssrcs = new Set<number>()
  const rtp = createRtp()
  let ticking: NodeJS.Timeout | undefined
  let tookAt = 0
  let toldAt = Number.NEGATIVE_INFINITY
  let hasEnded = false

  function tick(): void {
    const now = performance.now()
    let bytes = arrivals.write(scratch, rtp.ssrc)
    for (; bytes > 0; bytes = arrivals.write(scratch, rtp.ssrc)) send(written(bytes))
    for (const source of sources.values()) source.askAgain(now)
    tellMost(sources.values(), now)
    if (now - tookAt > IDLE_AFTER_MS) rest()
  }

  function rest(): void {
    clearInterval(ticking)
    ticking = undefined
  }

  function complain(ssrc?: number): void {
    if (tookAt - toldAt < TELL_AGAIN_MS) return
    toldAt = tookAt
    overloaded(ssrc)
  }

  function drop(packet: Buffer): void {
    if (!unwanted.take(packet.length, tookAt)) complain()
  }

  const hasRoom = (now: number) => share.left(now) >= KEY_FRAME_ROOM_BYTES

  const reader: RtcpReader = {
    clock: (ssrc, clock) => sources.get(ssrc)?.tellClock(clock, tookAt),
    time: (ssrc, time) => send(written(writeEcho(scratch, ssrc, time))),
    lost: (ssrc, number) => sections.get(ssrc)?.repeat(number, tookAt),
    needsKeyFrame: (ssrc) => sections.get(ssrc)?.losePicture(),
    arrivals(packet, start, end) {
      if (!road.report(packet, start, end, tookAt)) return
      // The page would ask for all that it has missed before it asked for a key frame.
      for (const section of sections.values()) section.losePicture()
    },
  }

  const line: Line = {
    take(packet) {
      if (hasEnded) return
      tookAt = performance.now()
      ticking ??= setInterval(tick, TICK_MS)
      ssrcs.add(uint32(packet, isRtcp(packet) ? 4 : 8))
      if (ssrcs.size > MOST_SSRCS) return complain()
      if (isRtcp(packet)) {
        if (remarks.take(packet.length, tookAt)) readRtcp(packet, reader)
        else drop(packet)
        return
      }
      if (!readRtp(packet, transportNumberId, rtp)) return drop(packet)
      if (rtp.transportNumber >= 0) arrivals.came(rtp.transportNumber, tookAt)
      const source = sources.get(rtp.ssrc)
      if (!source) return drop(packet)
      const bytes = Math.max(LEAST_COUNTED_BYTES, packet.length)
      const isAgreed = share.take(bytes, tookAt) && (source.kind === 'picture' || sound.take(bytes, tookAt))
      if (isAgreed) source.take(packet, rtp, tookAt)
      else complain(rtp.ssrc)
    },

    accept(streams) {
      for (const [ssrc, source] of sources) {
        if (streams.some((stream) => stream.ssrc === ssrc && stream.kind === source.kind)) continue
        source.end()
        sources.delete(ssrc)
      }
      for (const stream of streams) {
        const known = sources.get(stream.ssrc)
        if (known) known.change(stream.bitrate)
        else sources.set(stream.ssrc, createSource(stream, send, hasRoom))
      }
      const agreed = streams.reduce((sum, { bitrate }) => sum + bytesPerSecond(bitrate), 0)
      if (agreed > 0) share.change(agreed, performance.now())
    },

    show({ from, ssrc, kind, as }: ShownStream) {
      const source = sourcesOf.get(from)?.get(ssrc)
      // Who names a sound as a picture would spoil this place for all pictures that follow.
      if (source?.kind !== kind || hasEnded) return () => {}
      const section = sections.get(as) ?? createSection(as, kind, road)
      sections.set(as, section)
      return source.show(section, performance.now())
    },

    end() {
      hasEnded = true
      rest()
      road.end()
      for (const source of sources.values()) source.end()
      sources.clear()
    },
  }
  sourcesOf.set(line, sources)
  return line
}

/** Pages send somewhat more than their encoders are told, and some packets twice. */
const bytesPerSecond = (bitrate: number) => (bitrate / 8) * 1.5 + 20_000
