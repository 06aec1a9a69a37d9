import { parentPort } from 'node:worker_threads'
import { Application, Signal } from '@brondal/opus/constants.ts'
import { WasmOpusEncoder } from '@brondal/opus/encoder.ts'
import { loadOpus } from '@brondal/opus/module.ts'
import { connectPort } from '@brondal/threads/port.ts'
import { createMp3Sound } from './mp3/sound.ts'
import { FRAME_MS, FRAME_SAMPLES, type Sound } from './sound.ts'
import { createTuneSound } from './tune-sound.ts'
import { TUNES, type TuneName } from './tunes.ts'

/** A tune, or an MP3 whose bytes the main thread brings. */
export type Score = { tune: TuneName; fromMs: number } | 'mp3'
export type Setting = { volume: number; isHeard: boolean }
/** A frame of 20 ms. There is no packet while nobody listens. */
type PlayedFrame = { playing: number; packet: Uint8Array | null }

export type SoundThread = {
  play(playing: number, score: Score, setting: Setting): void
  set_volume(playing: number, volume: number): void
  set_heard(playing: number, isHeard: boolean): void
  stop(playing: number): void
}
export type SoundThreadNews = {
  /** The count goes on through pauses, as in all that people say. */
  played(count: number, frames: PlayedFrame[]): void
  ended(playing: number): void
  /** The next bytes of an MP3, or null at its end. */
  read(playing: number): Promise<Uint8Array | null>
}

/** After a longer hitch it goes on from where it was: nobody wants to hear all of it at once. */
const MOST_FRAMES_LATE = 10

type Playing = {
  sound: Sound
  volume: number
  wantedVolume: number
  /** Only where somebody listens. */
  encoder: WasmOpusEncoder | null
}

const opus = await loadOpus()
const playings = new Map<number, Playing>()
const samples = new Float32Array(FRAME_SAMPLES)
let timer: NodeJS.Timeout | undefined
let count = 0

const { tell, ask } = connectPort<SoundThreadNews>(parentPort!, {
  play(playing, score, { volume, isHeard }) {
    const sound =
      score === 'mp3'
        ? createMp3Sound(() => ask.read(playing))
        : createTuneSound(TUNES[score.tune], score.fromMs)
    playings.set(playing, { sound, volume, wantedVolume: volume, encoder: isHeard ? createEncoder() : null })
    if (!timer) {
      count = dueCount()
      playNext()
    }
  },
  set_volume(playing, volume) {
    const known = playings.get(playing)
    if (known) known.wantedVolume = volume
  },
  set_heard(playing, isHeard) {
    const known = playings.get(playing)
    if (!known) return
    known.encoder?.free()
    known.encoder = isHeard ? createEncoder() : null
  },
  stop,
} satisfies SoundThread)

const createEncoder = () =>
  new WasmOpusEncoder(opus, {
    application: Application.Audio,
    signal: Signal.Music,
    channels: 1,
    bitrate: 96_000,
    complexity: 5,
  })

const dueCount = () => Math.floor(performance.now() / FRAME_MS)

function playNext(): void {
  const due = dueCount()
  if (due - count > MOST_FRAMES_LATE) count = due - 1
  while (count < due) {
    count += 1
    const frames = [...playings].flatMap(([playing, state]) => {
      try {
        return frameOf(playing, state) ?? []
      } catch (error) {
        console.error('[voice-server] a song has broken off:', error)
        end(playing)
        return []
      }
    })
    if (frames.length) tell.played(count & 0xffff, frames)
  }
  const waitMs = Math.max(0, (count + 1) * FRAME_MS - performance.now())
  timer = playings.size ? setTimeout(playNext, waitMs) : undefined
}

function frameOf(playing: number, state: Playing): PlayedFrame | undefined {
  const outcome = state.sound.read(samples)
  if (outcome === 'has ended') end(playing)
  if (outcome !== 'sounds') return undefined
  if (!state.encoder) return { playing, packet: null }
  applyVolume(state)
  return { playing, packet: state.encoder.encodeFloat(samples) }
}

/** A sudden change would click. */
function applyVolume(state: Playing): void {
  const { volume, wantedVolume } = state
  const step = (wantedVolume - volume) / samples.length
  for (let at = 0; at < samples.length; at += 1) {
    samples[at] = Math.max(-1, Math.min(1, samples[at]! * (volume + at * step)))
  }
  state.volume = wantedVolume
}

function end(playing: number): void {
  stop(playing)
  tell.ended(playing)
}

function stop(playing: number): void {
  const known = playings.get(playing)
  known?.sound.close()
  known?.encoder?.free()
  playings.delete(playing)
}
