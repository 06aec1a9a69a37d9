import type { WasmOpusDecoder } from '@brondal/opus/decoder.ts'
import { audioLevelPercent, rms } from '@brondal/shared/audio/level-scale.ts'
import type { Speakers } from './speakers.ts'
import { FRAME_DURATION_S, SAMPLE_RATE } from './voice-format.ts'

/** So many packets may wait, and so much sound may be planned ahead. */
export const MAX_BUFFER_FRAMES = 20
const SILENCE_RESET_MS = 500
/** How soon a first frame can begin, and one that should have begun already. */
const HARD_LOOKAHEAD_S = 0.04
const PLAYBACK_LOOKAHEAD_S = 0.015
const LATE_S = 0.002
const MOST_CONCEALED_FRAMES = 3
/** How much more than its buffer somebody may come late before pauses are made shorter. */
const SPARE_FRAMES = 4
const PAUSE_LEVEL_PERCENT = 20

export type PlayerSettings = Readonly<{ muted: boolean; volume: number; targetBufferFrames: number }>
/** What it takes to hear somebody. */
export type OpenVoice = { speakers: Speakers; decoder: WasmOpusDecoder }
export type Player = ReturnType<typeof createPlayer>

/** Plays what one person says. Their packets come unevenly, so the first ones wait a little. */
export function createPlayer(openVoice: () => Promise<OpenVoice>, settings: PlayerSettings) {
  let queue: Uint8Array[] = []
  let isPlaying = false
  /** When the next frame begins, on the audio clock. 0: none is planned. */
  let nextTime = 0
  let lastPacketMs = 0
  let voice: OpenVoice | null = null
  let isOpening = false
  let isReleased = false
  let hasFailed = false

  function startAfresh(): void {
    queue = []
    isPlaying = false
    nextTime = 0
  }

  async function open(): Promise<void> {
    if (isOpening) return
    isOpening = true
    try {
      voice = await openVoice()
      if (isReleased) close()
      else play(voice)
    } catch (error) {
      fail('[voice] playback failed', error)
    } finally {
      isOpening = false
    }
  }

  function close(): void {
    voice?.decoder.free()
    voice = null
  }

  function play(voice: OpenVoice): void {
    for (let packet = queue.shift(); packet; packet = queue.shift()) {
      const lateFrames = nextTime > 0 ? (voice.speakers.now() - nextTime) / FRAME_DURATION_S : 0
      if (lateFrames > 1) {
        const missing = Math.min(Math.ceil(lateFrames), MOST_CONCEALED_FRAMES)
        for (let frame = 0; frame < missing; frame += 1)
          schedule(voice, voice.decoder.decodePacketLossFloat())
      }
      schedule(voice, decode(voice, packet))
    }
  }

  function decode({ decoder }: OpenVoice, packet: Uint8Array): Float32Array {
    try {
      return decoder.decodeFloat(packet)
    } catch (error) {
      fail('[voice] opus decode failed', error)
      return decoder.decodePacketLossFloat()
    }
  }

  function schedule({ speakers }: OpenVoice, samples: Float32Array): void {
    const now = speakers.now()
    if (isTooMuch(nextTime - now, samples)) return
    const soon = now + (nextTime > 0 ? PLAYBACK_LOOKAHEAD_S : HARD_LOOKAHEAD_S)
    const start = nextTime < now + LATE_S ? soon : nextTime
    nextTime = start + samples.length / SAMPLE_RATE
    const volume = loudness()
    if (volume !== 1) for (let at = 0; at < samples.length; at += 1) samples[at]! *= volume
    speakers.play(samples, start)
  }

  /** After the page has stood still, much comes at once. Whoever went on like that would answer everything late. */
  function isTooMuch(aheadS: number, samples: Float32Array): boolean {
    const aheadFrames = aheadS / FRAME_DURATION_S
    if (aheadFrames <= settings.targetBufferFrames + SPARE_FRAMES) return false
    return aheadFrames > MAX_BUFFER_FRAMES || audioLevelPercent(rms(samples)) < PAUSE_LEVEL_PERCENT
  }

  /** Somebody who sends nothing but noise fills no log. */
  function fail(what: string, error: unknown): void {
    if (!hasFailed) console.warn(what, error)
    hasFailed = true
  }

  const loudness = () => (settings.muted ? 0 : settings.volume)

  return {
    receive(packet: Uint8Array): void {
      if (loudness() === 0) return
      const now = performance.now()
      if (now - lastPacketMs > SILENCE_RESET_MS) startAfresh()
      lastPacketMs = now
      queue.push(packet)
      if (queue.length > MAX_BUFFER_FRAMES) queue.shift()
      isPlaying ||= queue.length >= settings.targetBufferFrames
      if (isPlaying && voice) play(voice)
      else if (isPlaying) void open()
    },
    /** Holds for what is planned from now on. */
    change(to: PlayerSettings): void {
      settings = to
      if (loudness() === 0) startAfresh()
    },
    silentSinceMs: () => performance.now() - lastPacketMs,
    release(): void {
      isReleased = true
      startAfresh()
      close()
    },
  }
}
