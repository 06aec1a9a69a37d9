import { BLOCK_FRAMES, type Block, SAMPLE_RATE } from '../device.ts'

const SILENT_AFTER_BLOCKS = (10 * SAMPLE_RATE) / BLOCK_FRAMES

/**
 * Tells once when a microphone gives nothing but zeros. A room is never as silent: the device is switched off, or the
 * filter before it has outlived it. Pauses between two runs don't count.
 */
export function watchForSilence(hear: (block: Block) => void, isSilent: () => void): (block: Block) => void {
  let silentBlocks = 0
  return (block) => {
    silentBlocks = block.some(isSound) ? 0 : silentBlocks + 1
    if (silentBlocks === SILENT_AFTER_BLOCKS) isSilent()
    hear(block)
  }
}

const isSound = (sample: number) => sample !== 0
