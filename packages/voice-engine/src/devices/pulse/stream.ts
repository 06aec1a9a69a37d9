import koffi from 'koffi'
import { BLOCK_FRAMES, type Block, CHANNELS, type Fill, SAMPLE_RATE, type Stream } from '../../device.ts'
import { endRest } from '../turns.ts'
import { type Address, memcpy, pa, release } from './library.ts'
import type { Surround } from './surround.ts'

const FLOAT32LE = 5
const START_CORKED = 0x0001
/** Without its device it ends. The server would have a microphone go on with what the speakers play. */
const DONT_MOVE = 0x0200
const ADJUST_LATENCY = 0x2000
const FLAGS = START_CORKED | DONT_MOVE | ADJUST_LATENCY
const CREATING = 1
const READY = 2

const BLOCK_BYTES = BLOCK_FRAMES * CHANNELS * Float32Array.BYTES_PER_ELEMENT
/** With less, the pauses of garbage collection are heard. */
const PLAYED_AHEAD_BLOCKS = 4
const SAMPLE_SPEC = Uint32Array.of(FLOAT32LE, SAMPLE_RATE, CHANNELS)
const MOST_CHANNELS = 32
const UNSET = 0xffffffff
/** The longest buffer, the wanted one, how much it waits for, the smallest request, and the size of recorded pieces. */
const RECORD_BUFFER = Uint32Array.of(UNSET, UNSET, UNSET, UNSET, BLOCK_BYTES)
/** After a gap it waits for a block. If it did not, PipeWire would play nothing any more: all came too late for it. */
const playBuffer = (blockBytes: number) =>
  Uint32Array.of(UNSET, PLAYED_AHEAD_BLOCKS * blockBytes, blockBytes, blockBytes, UNSET)

/** Turns follow each other at once. After a longer pause, the whole program has slept. */
const ASLEEP_AFTER_MS = 200
/** By then, all that was recorded meanwhile has come, and whatever people did. */
const AWAKE_AFTER_MS = 50

export type PulseStream = Stream & {
  /** Settles when the server has accepted it. */
  opened: Promise<void>
  /** Passes on the blocks that are due. False when the stream has gone. */
  turn(): boolean
  /** Whether it opens or runs. */
  isBusy(): boolean
  /** The server has gone. */
  end(reason: string): void
}
type Lost = (reason: string) => void

export function openInputStream(
  context: Address,
  source: string,
  hear: (block: Block) => void,
  lost: Lost,
  /** Of all that a speaker plays, only this program's stream. */
  playedStream?: number,
): PulseStream {
  const stream = pa.stream_new(context, 'Voice', SAMPLE_SPEC, null)
  if (playedStream !== undefined) pa.stream_set_monitor_stream(stream, playedStream)
  pa.stream_connect_record(stream, source, RECORD_BUFFER, FLAGS)

  const block: Block = new Float32Array(BLOCK_FRAMES * CHANNELS)
  const blockAt: Address = koffi.address(block)
  const samples: [Address | null] = [null]
  const bytes: [number] = [0]
  let filled = 0
  let lastTurnAt = Infinity
  let awakeAt = 0

  /** The server's pieces may be of any length. Whoever hears a block may stop the stream. */
  function pass(isRunning: () => boolean): void {
    for (let at = 0; at < bytes[0] && isRunning(); ) {
      const part = Math.min(BLOCK_BYTES - filled, bytes[0] - at)
      if (samples[0]) memcpy(blockAt + BigInt(filled), samples[0] + BigInt(at), part)
      // The server has missed something.
      else block.fill(0, filled / 4, (filled + part) / 4)
      at += part
      filled += part
      if (filled === BLOCK_BYTES) {
        filled = 0
        hear(block)
      }
    }
  }

  return followStream(context, stream, lost, (isRunning) => {
    const now = performance.now()
    if (now - lastTurnAt > ASLEEP_AFTER_MS) awakeAt = now + AWAKE_AFTER_MS
    lastTurnAt = isRunning() ? now : Infinity
    let hasPassed = false
    while (pa.stream_readable_size(stream) > 0) {
      pa.stream_peek(stream, samples, bytes)
      if (bytes[0] === 0) break
      hasPassed = true
      try {
        // Others may hear it now than those for whom it was said.
        if (now >= awakeAt) pass(isRunning)
      } finally {
        pa.stream_drop(stream)
      }
    }
    // What comes after a stop is dropped.
    if (!isRunning()) filled = 0
    return hasPassed
  })
}

export function openOutputStream(
  context: Address,
  sink: string,
  surround: Surround,
  fill: Fill,
  lost: Lost,
): PulseStream {
  const channels = surround?.positions.length ?? CHANNELS
  const blockBytes = (BLOCK_BYTES / CHANNELS) * channels
  const stream = pa.stream_new(
    context,
    'Voice',
    Uint32Array.of(FLOAT32LE, SAMPLE_RATE, channels),
    surround && Int32Array.of(channels, ...surround.positions, ...Array(MOST_CHANNELS - channels).fill(0)),
  )
  pa.stream_connect_playback(stream, sink, playBuffer(blockBytes), FLAGS, null, null)
  const block: Block = new Float32Array(BLOCK_FRAMES * CHANNELS)
  let written = 0

  return followStream(context, stream, lost, (isRunning) => {
    while (isRunning() && pa.stream_writable_size(stream) >= blockBytes) {
      fill(block.fill(0), surround?.voices.fill(0))
      const samples = surround?.spread(block) ?? block
      if (pa.stream_write(stream, samples, blockBytes, null, 0, 0) < 0) break
      written += 1
    }
    // The first ones only fill the buffer.
    return written > PLAYED_AHEAD_BLOCKS
  })
}

/** What both directions have in common. `transfer` passes on what is due, and answers whether the device runs. */
function followStream(
  context: Address,
  stream: Address,
  lost: Lost,
  transfer: (isRunning: () => boolean) => boolean,
): PulseStream {
  const opened = Promise.withResolvers<void>()
  let isOpen = false
  let isRunning = false
  /** Until the first block. */
  let starting: PromiseWithResolvers<void> | null = null
  let goneBecause: string | null = null

  /** Answers whether there was anything to end. */
  function leave(reason: string): boolean {
    if (goneBecause) return false
    goneBecause = reason
    isRunning = false
    return true
  }

  function end(reason: string): void {
    if (!leave(reason)) return
    pa.stream_unref(stream)
    starting?.reject(new Error(reason))
    if (isOpen) lost(reason)
    else opened.reject(new Error(reason))
  }

  return {
    opened: opened.promise,
    isBusy: () => !isOpen || isRunning,
    end,
    turn() {
      if (goneBecause) return false
      const state = pa.stream_get_state(stream)
      if (state === CREATING) return true
      if (state !== READY) {
        end(pa.strerror(pa.context_errno(context)))
        return false
      }
      if (!isOpen) opened.resolve()
      isOpen = true
      if (transfer(() => isRunning) && starting) {
        starting.resolve()
        starting = null
      }
      return true
    },
    async start() {
      if (goneBecause) throw new Error(goneBecause)
      if (!isRunning) {
        isRunning = true
        starting = Promise.withResolvers()
        release(pa.stream_cork(stream, 0, null, null))
        endRest()
      }
      await starting?.promise
    },
    stop() {
      if (!isRunning) return
      isRunning = false
      starting?.resolve()
      starting = null
      release(pa.stream_cork(stream, 1, null, null))
      // What was not heard yet would be heard after the next start.
      release(pa.stream_flush(stream, null, null))
    },
    close() {
      if (!leave('The stream is closed')) return
      starting?.resolve()
      pa.stream_disconnect(stream)
      pa.stream_unref(stream)
    },
  }
}
