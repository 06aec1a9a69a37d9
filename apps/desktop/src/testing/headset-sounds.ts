import { spawn } from 'node:child_process'
import { BLOCK_FRAMES, SAMPLE_RATE } from '@brondal/voice-engine/device.ts'

const FORMAT = ['--raw', `--rate=${SAMPLE_RATE}`, '--channels=1', '--format=s16le']
const BEEP_MS = 100
const LOUD = 2000
const SILENT_BEFORE_MS = 300
const LISTENED_BLOCKS = 25
const AUDIBLE = 0.001

// What people with a headset of scripts/pulseaudio.ts say and hear. `server` is the address of that sound server.

/** A short beep each second. */
export const beep = (server: string, sink: string) => play(server, sink, 440, BEEP_MS)

/** A steady tone of whole hertz. */
export const hum = (server: string, sink: string, hertz: number) => play(server, sink, hertz, 1000)

function play(server: string, sink: string, hertz: number, msOfEachSecond: number): () => void {
  const second = new Int16Array(SAMPLE_RATE)
  for (let at = 0; at < (SAMPLE_RATE * msOfEachSecond) / 1000; at += 1)
    second[at] = 9000 * Math.sin((2 * Math.PI * hertz * at) / SAMPLE_RATE)
  const player = spawn('pacat', ['--playback', ...FORMAT, '--device', sink], {
    env: { ...process.env, PULSE_SERVER: server },
    stdio: ['pipe', 'ignore', 'ignore'],
  })
  // It ends while it still gets something.
  player.stdin.on('error', () => {})
  const feed = () => player.stdin.write(new Uint8Array(second.buffer), (error) => error || feed())
  feed()
  return () => player.kill()
}

function listen(
  server: string,
  source: string,
  hear: (samples: Int16Array) => void,
  latency = ['--latency-msec=10'],
): () => void {
  const recorder = spawn('parec', [...FORMAT, ...latency, '--device', source], {
    env: { ...process.env, PULSE_SERVER: server },
    stdio: ['ignore', 'pipe', 'ignore'],
  })
  // Pipes break anywhere, also in the middle of a sample.
  let rest = Buffer.alloc(0)
  recorder.stdout.on('data', (piece: Buffer) => {
    const bytes = Uint8Array.from(Buffer.concat([rest, piece]))
    const count = bytes.length >> 1
    rest = Buffer.from(bytes.subarray(2 * count))
    hear(new Int16Array(bytes.buffer, 0, count))
  })
  return () => recorder.kill()
}

/** When it has become loud, after a silence. */
export function listenForBeeps(server: string, source: string): { heardAt: number[]; close(): void } {
  const heardAt: number[] = []
  let silentSamples = 0
  const close = listen(server, source, (samples) => {
    const now = performance.now()
    for (const [at, sample] of samples.entries()) {
      const isLoud = Math.abs(sample) > LOUD
      if (isLoud && silentSamples > (SAMPLE_RATE * SILENT_BEFORE_MS) / 1000)
        heardAt.push(now - ((samples.length - at) / SAMPLE_RATE) * 1000)
      silentSamples = isLoud ? 0 : silentSamples + 1
    }
  })
  return { heardAt, close }
}

/** Answers how loud a tone has been for the last quarter of a second, from 0 to 1. */
export async function listenForTones(server: string, source: string) {
  const heard = new Int16Array(LISTENED_BLOCKS * BLOCK_FRAMES)
  const hasHeard = Promise.withResolvers<void>()
  let missing = heard.length
  const close = listen(server, source, (samples) => {
    const latest = samples.subarray(-heard.length)
    heard.copyWithin(0, latest.length)
    heard.set(latest, heard.length - latest.length)
    missing -= samples.length
    if (missing <= 0) hasHeard.resolve()
  })
  await hasHeard.promise
  return { loudness: (hertz: number) => median(toneLevels(heard, hertz)), close }
}

/** Answers all that has been heard, however busy this program is, and ends with that unless it `goesOn`. */
export function record(server: string, source: string): (more?: { goesOn: boolean }) => Int16Array {
  const heard: Int16Array[] = []
  // In large pieces: many small ones would fill the pipe while nobody reads it.
  const close = listen(server, source, (samples) => heard.push(samples), ['--latency-msec=500'])
  return ({ goesOn } = { goesOn: false }) => {
    if (!goesOn) close()
    const all = new Int16Array(heard.reduce((sum, { length }) => sum + length, 0))
    let at = 0
    for (const samples of heard) {
      all.set(samples, at)
      at += samples.length
    }
    return all
  }
}

/** How loud a tone is in each 10 ms. Tones of whole hundreds of hertz do not disturb each other there. */
export const toneLevels = (samples: Int16Array, hertz: number) =>
  levelsThrough(new Float64Array(BLOCK_FRAMES).fill(1), samples, hertz)

/** In each 10 ms, as loud as it is through a window that begins there. */
function levelsThrough(window: Float64Array, samples: Int16Array, hertz: number): number[] {
  const turn = (at: number) => (2 * Math.PI * hertz * at) / SAMPLE_RATE
  const sine = window.map((weight, at) => weight * Math.sin(turn(at)))
  const cosine = window.map((weight, at) => weight * Math.cos(turn(at)))
  const whole = window.reduce((sum, weight) => sum + weight, 0) / 2
  const blocks = Math.floor((samples.length - window.length) / BLOCK_FRAMES) + 1
  return Array.from({ length: Math.max(0, blocks) }, (_, block) => {
    let [along, across] = [0, 0]
    for (let at = 0; at < window.length; at += 1) {
      const sample = samples[block * BLOCK_FRAMES + at]!
      along += sample * sine[at]!
      across += sample * cosine[at]!
    }
    return Math.hypot(along, across) / whole / 32_768
  })
}

/** A voice that catches up is one percent higher. Seen through this, its neighbours still do not disturb it. */
const SOFT_WINDOW = Float64Array.from(
  { length: 2 * BLOCK_FRAMES },
  (_, at) => Math.sin((Math.PI * at) / (2 * BLOCK_FRAMES)) ** 2,
)

/** How long each gap is, in milliseconds, where one of these steady tones is missing. */
export function findGaps(samples: Int16Array, tones: number[]): number[] {
  const levels = tones.map((hertz) => levelsThrough(SOFT_WINDOW, samples, hertz))
  const enough = levels.map((ofTone) => median(ofTone) / 2)
  // What is never there has no gaps.
  if (!enough.every((level) => level > AUDIBLE)) throw new Error('Not everybody has been heard.')
  const gaps: number[] = []
  let missing = 0
  for (const block of levels[0]!.keys()) {
    const isMissing = levels.some((ofTone, tone) => ofTone[block]! < enough[tone]!)
    if (isMissing) missing += 1
    else if (missing > 0) {
      gaps.push((1000 * missing * BLOCK_FRAMES) / SAMPLE_RATE)
      missing = 0
    }
  }
  return gaps
}

export const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? Number.NaN
