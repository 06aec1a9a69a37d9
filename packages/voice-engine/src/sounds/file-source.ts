import { BLOCK_FRAMES, type Block, CHANNELS } from '../device.ts'
import type { Source } from '../sound.ts'
import type { SoundFile } from './sound-file.ts'

/** They are read one after the other, so all files share it. */
const next: Block = new Float32Array(BLOCK_FRAMES * CHANNELS)

type Needs = {
  file: SoundFile
  volume: number
  /** How it comes together with what else sounds. */
  mix(dest: Block, src: Readonly<Block>, gain: number): void
  ended?(): void
}

export function createFileSource({ file, volume, mix, ended }: Needs): Source {
  return {
    mix(block) {
      const goesOn = file.read(next)
      mix(block, next, volume)
      if (!goesOn) ended?.()
      return goesOn
    },
  }
}

/** For the speakers, which become quieter when all together is too loud. */
export function addTo(dest: Block, src: Readonly<Block>, gain: number): void {
  for (let at = 0; at < dest.length; at += 1) dest[at]! += src[at]! * gain
}

/** For speech, which nobody makes quieter: two loud sounds come close to the loudest there is, and do not crack. */
export function mixInto(dest: Block, src: Readonly<Block>, gain = 1): void {
  for (let at = 0; at < dest.length; at += 1) {
    const one = dest[at]!
    const other = src[at]! * gain
    const common = one * other
    const tooMuch = common > 0 ? Math.sign(one) * common : 0
    dest[at] = Math.max(-1, Math.min(1, one + other - tooMuch))
  }
}
