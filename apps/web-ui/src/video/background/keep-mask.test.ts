/*
 * Draws people as boxes of confidence and expects a mask of exactly the box that is to be kept, or
 * an empty one.
 */
import { expect, test } from 'vitest'
import { buildKeepMask } from './keep-mask.ts'

/**
 * The grid becomes 48 by 27, two pixels to a cell. The boxes have even edges, so they end where
 * cells end and come back exact.
 */
const WIDTH = 96
const HEIGHT = 54
type Box = [left: number, top: number, right: number, bottom: number]
const ADA: Box = [30, 10, 60, 54]
const BERT: Box = [70, 20, 90, 54]

// Both small boxes cover 9 cells, and a person needs at least 1296 * 0.015 = 19.44.
test.each<{ when: string; people: Box[]; kept: Box[] }>([
  { when: 'somebody stands behind her', people: [ADA, BERT], kept: [ADA] },
  { when: 'only a corner of somebody is seen', people: [[0, 0, 6, 6]], kept: [] },
  {
    when: 'something as small as a picture on the wall looks like a face',
    people: [[46, 20, 52, 26]],
    kept: [],
  },
  { when: 'she sits beside the middle', people: [BERT], kept: [BERT] },
  { when: 'the room is empty', people: [], kept: [] },
])('the one person that a camera is there for, when $when', ({ people, kept }) => {
  expect(buildKeepMask(draw(people, 0.9), WIDTH, HEIGHT)).toEqual(Uint8Array.from(draw(kept, 1)))
})

function draw(boxes: Box[], value: number): Float32Array {
  return Float32Array.from({ length: WIDTH * HEIGHT }, (_, pixel) => {
    const [x, y] = [pixel % WIDTH, Math.floor(pixel / WIDTH)]
    const isInside = boxes.some(
      ([left, top, right, bottom]) => x >= left && x < right && y >= top && y < bottom,
    )
    return isInside ? value : 0
  })
}
