import { BLOCK_FRAMES, type Block, CHANNELS, SAMPLE_RATE } from '../device.ts'
import { type ClientPlayback, PlayerState } from '../messages.ts'
import type { Player, SoundCore } from '../sound.ts'
import { createDecoder, decodedSamples, FRAME_SAMPLES } from './decoder.ts'
import { createJitterBuffer } from './jitter-buffer.ts'
import { DEFAULT_JITTER_LATENCY_MS } from './jitter-defaults.ts'
import { createLeveller } from './leveller.ts'
import { leaveOutPeriod, MAX_REPEATED_SAMPLES, repeatPeriod } from './periods.ts'
import { sidesOf } from './sides.ts'
import { stretch, stretchedLength } from './stretch.ts'

const BLOCK_MS = (1000 * BLOCK_FRAMES) / SAMPLE_RATE
/** A voice that ends at once clicks. The loudest one becomes silent within a block. */
const FADE_PER_SAMPLE = 6 / BLOCK_FRAMES
/** So much is guessed when nothing comes. Then there is silence. */
const MAX_GUESSED_FRAMES = 5
/** Most of what is missing is only late, and a voice can wait for it so long. The codec lets it fade away. */
const MAX_REPEATED_FRAMES = 3
/** After a silence of the network people go on for as long. */
const PATIENCE_MS = 1000
/** Whoever is later than that makes up for it in the next breath. */
const LATE_MS = 40
const QUIET = 0.003
/** Whoever is later than that speaks a little faster: with every other frame, so that people are understood. */
const HURRY_MS = 20
/** And with each, such as after a word that took long to become loud. */
const HURRY_MORE_MS = 100

/** What one person says, from packets to sound. */
export function createPlayer(core: SoundCore, clientId: number): Player {
  const buffer = createJitterBuffer((what) => core.news.counted({ [what]: 1 }))
  // Until somebody is introduced, enough is kept for whatever latency is chosen then.
  buffer.setLatency(DEFAULT_JITTER_LATENCY_MS)
  const decoder = createDecoder()
  const level = createLeveller()
  let playback: ClientPlayback | null = null
  let state: PlayerState = PlayerState.STOPPED
  let isWhispering = false
  let playedMs = 0
  let playedAt = core.now()

  /** The frame that is heard now. */
  const samples = new Float32Array(MAX_REPEATED_SAMPLES)
  let channels = 1
  let at = 0
  let end = 0
  /** How loud it is on each side: as it should be, and as it is. */
  let sides = sidesOf({ volume: 0 })
  let left = 0
  let right = 0
  let isEnding = false
  let hasHurried = false
  let guessedFrames = 0
  let brokeOffAt = -Infinity

  /** Passes with what is played: while the speakers hang, or this whole thread, nobody is late. */
  function now(): number {
    const sinceMs = core.now() - playedAt
    return playedMs + (isGoingOn() ? Math.min(sinceMs, BLOCK_MS) : sinceMs)
  }

  function change(to: PlayerState, whispers = isWhispering): void {
    if (to === state && whispers === isWhispering) return
    state = to
    isWhispering = whispers
    core.news.player_changed(clientId, state, isWhispering)
  }

  const isGoingOn = () => state !== PlayerState.STOPPED

  function waitForSpeech(): void {
    if (!playback || state !== PlayerState.STOPPED || buffer.isEmpty()) return
    // The next block follows at once.
    playedMs = now() - BLOCK_MS
    playedAt = -Infinity
    change(PlayerState.BUFFERING)
    core.speakers.add(player)
  }

  function mayBegin(): boolean {
    if (buffer.isReady(now())) {
      if (brokeOffAt !== -Infinity) core.news.counted({ recovered: 1 })
      brokeOffAt = -Infinity
      return true
    }
    if (buffer.isEmpty() && now() - brokeOffAt > PATIENCE_MS) {
      if (brokeOffAt !== -Infinity) core.news.counted({ bufStop: 1 })
      brokeOffAt = -Infinity
      change(PlayerState.STOPPED)
    }
    return false
  }

  function nextFrame(): void {
    const frame = isEnding ? 'over' : buffer.take(now())
    if (frame === 'missing' && guessedFrames < MAX_REPEATED_FRAMES) {
      const repeated = repeatPeriod(samples, end, channels)
      if (repeated > 0) {
        guessedFrames += 1
        at = 0
        end = repeated
        return
      }
    }
    if (typeof frame === 'object') {
      decoder.decode(frame.data)
      if (buffer.excessMs() > LATE_MS && !buffer.isEmpty() && isQuiet(decodedSamples())) {
        nextFrame()
        return
      }
      guessedFrames = 0
      change(state === PlayerState.BUFFERING ? PlayerState.PLAYING : state, frame.isWhisper)
    } else {
      decoder.conceal(frame === 'lost' ? buffer.next()?.data : undefined)
      isEnding ||= frame === 'over'
    }
    if (frame === 'missing' && ++guessedFrames > MAX_GUESSED_FRAMES) {
      isEnding = true
      brokeOffAt = now()
      core.news.counted({ underruns: 1 })
    }

    const decoded = decodedSamples()
    if (playback!.isLevelled) level(decoded)
    channels = decoded.length / FRAME_SAMPLES
    hasHurried = typeof frame === 'object' && buffer.excessMs() > (hasHurried ? HURRY_MORE_MS : HURRY_MS)
    const frames = hasHurried ? leaveOutPeriod(decoded, channels) : FRAME_SAMPLES
    at = 0
    end = stretchedLength(frames, buffer.excessMs())
    stretch(decoded, frames, samples, end, channels)
  }

  function add(block: Block, from: number, count: number, leftStep: number, rightStep: number): void {
    // Each voice passes here with every sample: what lies outside of the function would take twice the time.
    const [own, ownChannels, ownRight] = [samples, channels, channels - 1]
    let [next, nowLeft, nowRight] = [at * channels, left, right]
    for (let index = from * CHANNELS; index < (from + count) * CHANNELS; index += CHANNELS) {
      nowLeft = Math.max(0, nowLeft + leftStep)
      nowRight = Math.max(0, nowRight + rightStep)
      block[index]! += nowLeft * own[next]!
      block[index + 1]! += nowRight * own[next + ownRight]!
      next += ownChannels
    }
    at += count
    left = nowLeft
    right = nowRight
  }

  function endRun(): void {
    at = end = guessedFrames = 0
    isEnding = false
    buffer.endRun()
    const hasBrokenOff = brokeOffAt !== -Infinity
    if (!hasBrokenOff) decoder.reset()
    change(hasBrokenOff || !buffer.isEmpty() ? PlayerState.BUFFERING : PlayerState.STOPPED)
  }

  const player: Player = {
    get state() {
      return state
    },
    get isMono() {
      return channels === 1 && left === right && sides.left === sides.right
    },
    get isWhispering() {
      return isWhispering
    },

    receive(frame) {
      if (playback?.volume === 0) return
      buffer.put(frame, now())
      if (frame.data.length === 0 && state === PlayerState.PLAYING) change(PlayerState.STOPPING)
      waitForSpeech()
    },

    setPlayback(to) {
      playback = to
      sides = sidesOf(to)
      buffer.setLatency(to.latencyMs)
      if (to.volume === 0) buffer.clear()
      waitForSpeech()
    },

    mix(block: Block) {
      playedMs += BLOCK_MS
      playedAt = core.now()
      if (state === PlayerState.BUFFERING && !mayBegin()) return isGoingOn()
      // People who move are heard doing so, without a step.
      const leftStep = (sides.left - left) / BLOCK_FRAMES
      const rightStep = (sides.right - right) / BLOCK_FRAMES
      const isSilenced = playback!.volume === 0
      for (let filled = 0; filled < BLOCK_FRAMES; ) {
        if (at === end) nextFrame()
        const count = Math.min(BLOCK_FRAMES - filled, end - at)
        if (isEnding || isSilenced) add(block, filled, count, -FADE_PER_SAMPLE, -FADE_PER_SAMPLE)
        else add(block, filled, count, leftStep, rightStep)
        filled += count
      }
      if (!isEnding && !isSilenced) ({ left, right } = sides)
      if (left === 0 && right === 0) endRun()
      return isGoingOn()
    },

    close() {
      core.speakers.delete(player)
      change(PlayerState.STOPPED)
      decoder.close()
    },
  }
  return player
}

const isQuiet = (samples: Float32Array) => samples.every((sample) => Math.abs(sample) < QUIET)
