/** How much of a frame a page sends at once. What is longer comes in pieces. */
export const PIECE_BYTES = 1024 ** 2
/** A frame may carry a long recording, but must not fill the memory. */
const LARGEST_FRAME_BYTES = 1024 ** 3
/** Everything but bytes is taken apart at once, and nothing else happens in the meantime. */
const LARGEST_HEAD_BYTES = 16 * 1024 ** 2

/**
 * Puts large frames together while their pieces arrive. Joining hundreds of megabytes at the end would stop the
 * main process, and the voice with it, for a noticeable time. Answers nothing until a frame is whole.
 */
export function createAssembler(): (piece: Buffer) => Buffer | undefined {
  let frame: Buffer | undefined
  let filled = 0

  return (piece) => {
    if (!frame) {
      const length = piece.readUInt32BE(0)
      if (length <= piece.length) return piece
      const isTooLarge = length > LARGEST_FRAME_BYTES || piece.readUInt32BE(4) > LARGEST_HEAD_BYTES
      if (isTooLarge) throw new Error('The frame is too large.')
      frame = Buffer.allocUnsafeSlow(length)
      filled = 0
    }
    if (piece.length > frame.length - filled) throw new Error('The frame is damaged.')
    filled += piece.copy(frame, filled)
    if (filled < frame.length) return undefined
    const whole = frame
    frame = undefined
    return whole
  }
}
