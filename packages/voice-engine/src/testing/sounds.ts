import { type Block, CHANNELS, SAMPLE_RATE } from '../device.ts'

/** A steady tone, such as for `mouth.sound`. */
export function tone(hertz: number, volume = 0.3): (block: Block) => void {
  let phase = 0
  return (block) => {
    for (let at = 0; at < block.length; at += CHANNELS) {
      block.fill(volume * Math.sin(phase), at, at + CHANNELS)
      phase += (2 * Math.PI * hertz) / SAMPLE_RATE
    }
  }
}

/** The root of its mean square: 0.21 for a tone of 0.3. */
export function loudness(block: Readonly<Block>): number {
  let sum = 0
  for (const sample of block) sum += sample * sample
  return Math.sqrt(sum / block.length)
}
