import { spawn } from 'node:child_process'
import { BLOCK_FRAMES, SAMPLE_RATE } from '@brondal/voice-engine/devices/device.ts'

const BLOCK_MS = (1000 * BLOCK_FRAMES) / SAMPLE_RATE

/** All that is heard on a source of that sound server, however busy this program is. */
export function record(server: string, source: string): () => Int16Array {
  const args = ['--raw', `--rate=${SAMPLE_RATE}`, '--channels=1', '--format=s16le', '--device', source]
  const recorder = spawn('parec', args, {
    env: { ...process.env, PULSE_SERVER: server },
    stdio: ['ignore', 'pipe', 'ignore'],
  })
  const pieces: Buffer[] = []
  recorder.stdout.on('data', (piece: Buffer) => pieces.push(piece))
  return () => {
    recorder.kill()
    const bytes = new Uint8Array(Buffer.concat(pieces))
    return new Int16Array(bytes.buffer, 0, bytes.length >> 1)
  }
}

/** How long each gap is, in milliseconds, where one of these steady tones is missing. */
export function findGaps(samples: Int16Array, tones: number[]): number[] {
  const levelsOf = tones.map(createLevelMeter)
  const blocks = Math.floor(samples.length / BLOCK_FRAMES)
  const levels = Array.from({ length: blocks }, (_, at) => {
    const block = samples.subarray(at * BLOCK_FRAMES, (at + 1) * BLOCK_FRAMES)
    return levelsOf.map((levelOf) => levelOf(block))
  })
  const usual = tones.map((_, tone) => median(levels.map((of) => of[tone]!)))
  const gaps: number[] = []
  let missing = 0
  for (const block of levels) {
    const isMissing = block.some((level, tone) => level < usual[tone]! / 2)
    if (isMissing) missing += 1
    else if (missing > 0) {
      gaps.push(missing * BLOCK_MS)
      missing = 0
    }
  }
  return gaps
}

/** Tones that fit into a block a whole number of times do not disturb each other. */
function createLevelMeter(hertz: number): (block: Int16Array) => number {
  const turn = (at: number) => (2 * Math.PI * hertz * at) / SAMPLE_RATE
  const sine = Float64Array.from({ length: BLOCK_FRAMES }, (_, at) => Math.sin(turn(at)))
  const cosine = Float64Array.from({ length: BLOCK_FRAMES }, (_, at) => Math.cos(turn(at)))
  return (block) => {
    let [along, across] = [0, 0]
    for (let at = 0; at < BLOCK_FRAMES; at += 1) {
      along += block[at]! * sine[at]!
      across += block[at]! * cosine[at]!
    }
    return Math.hypot(along, across)
  }
}

const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!
