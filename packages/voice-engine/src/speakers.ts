import { BLOCK_FRAMES, type Block, CHANNELS, isSound, SAMPLE_RATE } from './device.ts'
import type { SoundCore } from './sound.ts'

const BLOCK_MS = (1000 * BLOCK_FRAMES) / SAMPLE_RATE
/** Speakers that ask for nothing for as long play nothing. */
const SILENT_AFTER_MS = 200
/** After a rest some need so long to begin. What people say waits for them. */
const BEGIN_WITHIN_MS = 500
/** Longer than most pauses of a conversation. */
const REST_AFTER_MS = 10_000
/** How much louder all may become with each block after they were too loud. */
const RECOVERY = 0.01

/** Mixes all that sounds, as loud as people want it. When nothing has sounded for a while, the device may rest. */
export function createSpeakers({
  now,
  news,
  speakers,
  taps,
  runSpeakers,
  restSpeakers,
}: Pick<SoundCore, 'now' | 'news' | 'speakers' | 'taps' | 'runSpeakers' | 'restSpeakers'>) {
  const together: Block = new Float32Array(BLOCK_FRAMES * CHANNELS)
  const unheard: Block = new Float32Array(BLOCK_FRAMES * CHANNELS)
  let masterVolume = 1
  let volume = 1
  let headroom = 1
  /** Something yields no sound. To look after each source all the time would be a lot of work. */
  let isSearching = false
  let playedUntil = now()
  let neededAt = now()
  /** While they are awake. */
  let watching: NodeJS.Timeout | undefined

  function mix(block: Block, voices?: Block): void {
    for (const source of speakers) {
      const mixed = voices && source.isMono ? voices : block
      try {
        if (!source.mix(mixed)) speakers.delete(source)
        if (!isSearching || isSound(mixed)) continue
        // What is no number would silence everybody for good.
        mixed.fill(0)
        throw new Error('it yields no sound')
      } catch (error) {
        // Whatever is wrong with one voice, the others go on.
        speakers.delete(source)
        isSearching = false
        news.logged('error', `[native-voice] a source has failed: ${error}`)
      }
    }
    const all = voices ? add(block, voices, together) : block
    if (!isSound(all)) {
      isSearching = true
      for (const mixed of [block, voices, all]) mixed?.fill(0)
    }
    // Many voices together may be louder than speakers can play. All become quieter then, instead of cracking.
    const next = Math.min(1 / peakOf(all), headroom + RECOVERY)
    amplify(all, headroom, next)
    if (voices) {
      amplify(block, headroom, next)
      amplify(voices, headroom, next)
    }
    headroom = next
    for (const tap of taps) tap.hearSpeakers?.(all)
  }

  /** Without speakers all goes on unheard: sounds end in their time, and so do the lamps of those who speak. */
  function playUnheard(): void {
    const silentMs = now() - playedUntil
    if (silentMs < SILENT_AFTER_MS) return
    // After a sleep of the whole machine there is nothing to make up for.
    if (silentMs > 5 * SILENT_AFTER_MS) playedUntil = now() - SILENT_AFTER_MS
    for (; playedUntil < now() - SILENT_AFTER_MS / 2; playedUntil += BLOCK_MS) mix(unheard.fill(0))
  }

  function watch(): void {
    playUnheard()
    if (speakers.size > 0 || taps.size > 0) neededAt = now()
    if (now() - neededAt < REST_AFTER_MS) return
    stopWatching()
    restSpeakers()
  }
  function stopWatching(): void {
    clearInterval(watching)
    watching = undefined
  }

  return {
    fill(block: Block, voices?: Block): void {
      playedUntil = now()
      mix(block, voices)
      amplify(block, volume, masterVolume)
      if (voices) amplify(voices, volume, masterVolume)
      volume = masterVolume
    },
    set_master_volume(to: number): void {
      masterVolume = to
    },
    /** There is something to play, or to hear of what is played. */
    wake(): void {
      neededAt = now()
      if (watching) return
      watching = setInterval(watch, SILENT_AFTER_MS / 4).unref()
      playedUntil = now() + BEGIN_WITHIN_MS - SILENT_AFTER_MS
      runSpeakers()
    },
    close: stopWatching,
  }
}

/** At least 1. */
function peakOf(block: Readonly<Block>): number {
  let peak = 1
  for (const sample of block) if (Math.abs(sample) > peak) peak = Math.abs(sample)
  return peak
}

function add(one: Readonly<Block>, other: Readonly<Block>, sum: Block): Block {
  for (let at = 0; at < sum.length; at += 1) sum[at] = one[at]! + other[at]!
  return sum
}

/** Goes from one gain to another, since a jump would click. */
function amplify(block: Block, from: number, to: number): void {
  if (from === 1 && to === 1) return
  const step = (to - from) / BLOCK_FRAMES
  for (let at = 0; at < block.length; at += 1) {
    const sample = block[at]! * (from + step * (at >> 1))
    block[at] = Math.max(-1, Math.min(1, sample))
  }
}
