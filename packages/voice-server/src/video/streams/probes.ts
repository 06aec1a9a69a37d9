import type { Rtp } from './rtp.ts'
import type { Vp8 } from './vp8.ts'

/**
 * Between their pictures, pages send packets with nothing in them, to find out how much the line carries. Lost ones are
 * never sent again, so nobody may wait for them. Answers, for one packet after the other, whether only such ones can be
 * missing before it. What holds nothing has no picture.
 */
export function createProbeSense(): (rtp: Rtp, vp8: Vp8 | undefined) => boolean {
  let isPictureOver = false
  let timestamp = 0
  let picture = 0

  return (rtp, vp8) => {
    const isNext = vp8
      ? vp8.beginsPicture && vp8.picture === ((picture + 1) & 0x7fff)
      : rtp.timestamp === timestamp
    const wasOver = isPictureOver
    isPictureOver = !vp8 || rtp.isLast
    timestamp = rtp.timestamp
    if (vp8) picture = vp8.picture
    return wasOver && isNext
  }
}
