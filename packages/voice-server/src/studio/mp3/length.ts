import { type Mp3Frame, readFrame } from './frames.ts'

/** Where the sound of a file stands, and how long it is. */
export type Mp3Extent = {
  /** The first byte of its first frame. */
  startsAt: number
  bytes: number
  durationMs: number
  /** Where each hundredth of the time begins, in 256ths of the bytes. Files that are even throughout have none. */
  hundredths?: number[]
}

const HAS_FRAMES = 1
const HAS_BYTES = 2
const HAS_HUNDREDTHS = 4

/** `data` begins with the first frame. Some encoders write into it what is to come. */
export function readExtent(data: Uint8Array, startsAt: number, bytes: number): Mp3Extent {
  const frame = readFrame(data, 0)!
  const view = new DataView(data.buffer, data.byteOffset, Math.min(data.length, frame.bytes))
  const summary = readSummary(view, frame)
  const even = { startsAt, bytes, durationMs: Math.round((8 * bytes) / frame.kilobits) }
  if (!summary?.frames) return even
  const durationMs = Math.round((1000 * summary.frames * frame.samples) / frame.sampleRate)
  return { startsAt, bytes, durationMs, ...(summary.hundredths && { hundredths: summary.hundredths }) }
}

function readSummary(view: DataView, { samples, isMono }: Mp3Frame) {
  const isFirstVersion = samples === 1152
  let at = 4 + (isFirstVersion ? (isMono ? 17 : 32) : isMono ? 9 : 17)
  if (at + 120 > view.byteLength) return undefined
  const mark = String.fromCharCode(...new Uint8Array(view.buffer, view.byteOffset + at, 4))
  const flags = view.getUint32(at + 4)
  if ((mark !== 'Xing' && mark !== 'Info') || !(flags & HAS_FRAMES)) return undefined
  const frames = view.getUint32(at + 8)
  at += flags & HAS_BYTES ? 16 : 12
  const hundredths =
    flags & HAS_HUNDREDTHS ? [...new Uint8Array(view.buffer, view.byteOffset + at, 100)] : undefined
  return { frames, hundredths }
}

export function byteAt({ startsAt, bytes, durationMs, hundredths }: Mp3Extent, ms: number): number {
  const share = Math.min(1, ms / durationMs)
  if (!hundredths) return startsAt + Math.floor(share * bytes)
  const place = share * 100
  const [before = 256, after = 256] = hundredths.slice(Math.floor(place))
  return startsAt + Math.floor(((before + (after - before) * (place % 1)) / 256) * bytes)
}
