import { BLOCK_FRAMES, type Block, CHANNELS, SAMPLE_RATE } from '../device.ts'
import { type ClientPlayback, PlayerState } from '../messages.ts'
import type { Player, SoundCore } from '../sound.ts'
import { createDecoder, decodedSamples, FRAME_SAMPLES } from './decoder.ts'
import { createJitterBuffer } from './jitter-buffer.ts'
import { createLeveller } from './leveller.ts'
import { sidesOf } from './sides.ts'
import { MAX_STRETCH, stretch, stretchedLength } from './stretch.ts'

const BLOCK_MS = (1000 * BLOCK_FRAMES) / SAMPLE_RATE
/** A voice that ends at once clicks. The loudest one becomes silent within a block. */
const FADE_PER_SAMPLE = 6 / BLOCK_FRAMES
/** So much is guessed when nothing comes. Then there is silence. */
const MAX_GUESSED_FRAMES = 5
/** After a silence of the network people go on for as long. */
const PATIENCE_MS = 1000
/** Whoever is later than that makes up for it in the next breath. */
const LATE_MS = 40
const QUIET = 0.003

/** What one person says, from packets to sound. */
export function createPlayer(core: SoundCore, clientId: number): Player {
  const buffer = createJitterBuffer((what) => core.news.counted({ [what]: 1 }))
  const decoder = createDecoder()
  const level = createLeveller()
  let playback: ClientPlayback | null = null
  let state: PlayerState = PlayerState.STOPPED
  let isWhispering = false
  let isMono = true
  let playedMs = 0
  let playedAt = core.now()

  /** The frame that is heard now. */
  const samples = new Float32Array((FRAME_SAMPLES + MAX_STRETCH) * CHANNELS)
  let at = 0
  let end = 0
  /** How loud it is on each side: as it should be, and as it is. */
  let sides = sidesOf({ volume: 0 })
  let left = 0
  let right = 0
  let isEnding = false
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
    if (typeof frame === 'object') {
      decoder.decode(frame.data)
      isMono = isMonoPacket(frame.data)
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

    if (playback!.isLevelled) level(decodedSamples())
    const frames = stretchedLength(FRAME_SAMPLES, buffer.excessMs())
    stretch(decodedSamples(), FRAME_SAMPLES, samples, frames)
    at = 0
    end = frames * CHANNELS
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
      return isMono && left === right && sides.left === sides.right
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
      const isSilenced = playback!.volume === 0
      // People who move are heard doing so, without a step.
      const leftStep = (sides.left - left) / BLOCK_FRAMES
      const rightStep = (sides.right - right) / BLOCK_FRAMES
      for (let index = 0; index < block.length; index += CHANNELS) {
        if (at === end) nextFrame()
        if (isEnding || isSilenced) {
          left = Math.max(0, left - FADE_PER_SAMPLE)
          right = Math.max(0, right - FADE_PER_SAMPLE)
        } else {
          left += leftStep
          right += rightStep
        }
        block[index]! += left * samples[at]!
        block[index + 1]! += right * samples[at + 1]!
        at += CHANNELS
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

/** The first byte tells. */
const isMonoPacket = (packet: Uint8Array) => (packet[0]! & 0b100) === 0
const isQuiet = (samples: Float32Array) => samples.every((sample) => Math.abs(sample) < QUIET)
