/** 64 kbit a second, 44,100 Hz, one channel. */
const HEADER = [0xff, 0xfb, 0x50, 0xc0]
const FRAME_BYTES = 208
const FRAME_MS = (1000 * 1152) / 44_100
/** How far the frequencies of the format are apart. */
const LINE_HERTZ = 44_100 / 1152

/** An MP3 made of tones, one after the other. */
export function mp3Of(tones: { hertz: number; ms: number }[]): Buffer {
  return Buffer.concat(
    tones.flatMap(({ hertz, ms }) => Array<Buffer>(Math.round(ms / FRAME_MS)).fill(frameOf(hertz))),
  )
}

/** Both halves of a frame say only that a single frequency is loud. */
function frameOf(hertz: number): Buffer {
  const pairs = Math.round(hertz / LINE_HERTZ / 2)
  // Pairs of silent frequencies, then one where the first is loud.
  const spectrum = `${'1'.repeat(pairs)}010`
  const half = [
    [spectrum.length, 12],
    [pairs + 1, 9],
    [LOUDNESS, 8],
    [0, 5],
    // The same code for the whole spectrum.
    [0b00001_00001_00001, 15],
    [0, 10],
  ]
  const words = [[0, 18], ...half, ...half].map(([value, bits]) => value!.toString(2).padStart(bits!, '0'))
  const bits = (words.join('') + spectrum + spectrum).padEnd(8 * (FRAME_BYTES - HEADER.length), '0')
  const bytes = bits.match(/.{8}/g)!.map((byte) => Number.parseInt(byte, 2))
  return Buffer.from([...HEADER, ...bytes])
}

const LOUDNESS = 204
