/** One piece of an MP3, as its first four bytes describe it. */
export type Mp3Frame = {
  bytes: number
  samples: number
  sampleRate: number
  kilobits: number
  isMono: boolean
}

const HEADER_BYTES = 4
/** In kbit a second: of MPEG 1, then of its slower successors. */
const KILOBITS = [
  [0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320],
  [0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160],
] as const
const SAMPLE_RATES = [44_100, 48_000, 32_000]
const LAYER_3 = 1

export function readFrame(data: Uint8Array, at: number): Mp3Frame | undefined {
  if (at + HEADER_BYTES > data.length || data[at] !== 0xff || (data[at + 1]! & 0xe0) !== 0xe0)
    return undefined
  const [, kind, rates, mode] = data.subarray(at, at + HEADER_BYTES) as unknown as number[]
  // 3 is MPEG 1, 2 halves the sample rate, and 0 halves it again.
  const version = (kind! >> 3) & 3
  const isFirst = version === 3
  const kilobits = KILOBITS[isFirst ? 0 : 1][rates! >> 4]
  const fastest = SAMPLE_RATES[(rates! >> 2) & 3]
  if (version === 1 || ((kind! >> 1) & 3) !== LAYER_3 || !kilobits || !fastest) return undefined
  const sampleRate = fastest / (isFirst ? 1 : version === 2 ? 2 : 4)
  const samples = isFirst ? 1152 : 576
  const padding = (rates! >> 1) & 1
  return {
    bytes: Math.floor(((samples / 8) * kilobits * 1000) / sampleRate) + padding,
    samples,
    sampleRate,
    kilobits,
    isMono: mode! >> 6 === 3,
  }
}

const FRAMES_IN_A_ROW = 3

/** Where the first frame begins that others follow: single bytes look like a frame in any file. */
export function findFrame(data: Uint8Array, from = 0): number | undefined {
  for (let start = data.indexOf(0xff, from); start >= 0; start = data.indexOf(0xff, start + 1)) {
    let at = start
    let frames = 0
    for (let frame = readFrame(data, at); frame; frame = readFrame(data, at)) {
      at += frame.bytes
      frames += 1
      if (frames === FRAMES_IN_A_ROW) return start
    }
  }
  return undefined
}
