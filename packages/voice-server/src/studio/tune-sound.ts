import { SAMPLE_RATE, type Sound } from './sound.ts'
import { type Note, notesOf, type Tune } from './tunes.ts'

/** How loud each overtone of the music box is, and how fast it fades. */
const OVERTONES = [
  { multiple: 1, loudness: 0.16, fadeMs: 520 },
  { multiple: 2, loudness: 0.06, fadeMs: 320 },
  { multiple: 4, loudness: 0.03, fadeMs: 130 },
]
/** Nobody hears more of it. */
const NOTE_MS = 3000

/** Each sample follows from the two before it, which takes no sine. */
type Tone = { from: number; to: number; last: number; beforeLast: number; forth: number; back: number }

/** Plays a tune like a music box. Nothing of it has to be kept in memory. */
export function createTuneSound(tune: Tune, fromMs: number): Sound {
  const { notes, durationMs } = notesOf(tune)
  const waiting = notes.filter((note) => note.at + NOTE_MS > fromMs)
  let tones: Tone[] = []
  let at = samplesIn(fromMs)

  return {
    read(frame) {
      if (at >= samplesIn(durationMs)) return 'has ended'
      const end = at + frame.length
      while (waiting[0] && samplesIn(waiting[0].at) < end) tones.push(...strike(waiting.shift()!, at))
      frame.fill(0)
      for (const tone of tones) ring(tone, frame, at)
      tones = tones.filter(({ to }) => to > end)
      at = end
      return 'sounds'
    },
    close() {},
  }
}

const samplesIn = (ms: number) => Math.round((ms * SAMPLE_RATE) / 1000)

/** The note may have begun before the place where we begin. */
function strike(note: Note, now: number): Tone[] {
  const struckAt = samplesIn(note.at)
  const from = Math.max(struckAt, now)
  return OVERTONES.map(({ multiple, loudness, fadeMs }) => {
    const turn = (2 * Math.PI * note.hertz * multiple) / SAMPLE_RATE
    const fade = Math.exp(-1 / samplesIn(fadeMs))
    const sampleAt = (age: number) => loudness * fade ** age * Math.sin(turn * age)
    return {
      from,
      to: struckAt + samplesIn(NOTE_MS),
      last: sampleAt(from - struckAt - 1),
      beforeLast: sampleAt(from - struckAt - 2),
      forth: 2 * fade * Math.cos(turn),
      back: fade * fade,
    }
  })
}

function ring(tone: Tone, frame: Float32Array, now: number): void {
  const { forth, back } = tone
  let { last, beforeLast } = tone
  for (let sample = Math.max(0, tone.from - now); sample < frame.length; sample += 1) {
    const next = forth * last - back * beforeLast
    frame[sample]! += next
    beforeLast = last
    last = next
  }
  Object.assign(tone, { last, beforeLast })
}
