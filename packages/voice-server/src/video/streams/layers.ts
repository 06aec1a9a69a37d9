import type { Vp8 } from './vp8.ts'

/** 60 frames a second. Below it come 30, 15 and a still picture. */
export const ALL_LAYERS = 2
export const STILL = -1

/** Chooses the pictures that a section gets, so that each finds there what it builds upon. */
export function createLayers(mostAt: (now: number) => number) {
  let layer = STILL

  return {
    /** To be asked once for each picture, when its first packet comes. */
    wants(vp8: Vp8, now: number): boolean {
      const most = mostAt(now)
      if (vp8.beginsKeyFrame) {
        layer = most
        return true
      }
      if (layer > most) layer = most
      else if (layer !== STILL && layer < most && vp8.isSync && vp8.layer === layer + 1) layer += 1
      return vp8.layer <= layer
    },
    isStill: () => layer === STILL,
    /** Whether a picture of this layer is still of use. */
    uses: (ofLayer: number) => ofLayer <= Math.max(0, layer),
  }
}
