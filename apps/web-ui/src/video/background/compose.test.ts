/*
 * Runs the composer with a real person mask and a made-up segmenter, and tells by fine stripes
 * whether the person or the blurred room shows at a point. Pictures come 66 ms or more apart, so
 * that each one is looked at anew.
 */
import { expect, test, vi } from 'vitest'
import { newComposer } from './compose.ts'
import { newPersonMask } from './person-mask.ts'
import { newPicture, type Picture } from './planes.ts'
import type { Segmenter } from './segmenter.ts'

const WIDTH = 320
const HEIGHT = 180
const EVERY_MS = 66

/** Fine stripes everywhere: whatever is not blurred can be told by them. */
function room(): Picture {
  const picture = newPicture(WIDTH, HEIGHT)
  for (const [pixel] of picture.planes[0].bytes.entries())
    picture.planes[0].bytes[pixel] = pixel % 2 === 0 ? 50 : 200
  return picture
}

/**
 * Neighbours differ by 150 in the untouched room and hardly at all once blurred, so half of that
 * decides.
 */
function isSharp({ planes: [{ bytes }] }: Picture, x: number, y: number): boolean {
  const pixel = Math.floor(y * HEIGHT) * WIDTH + Math.floor(x * WIDTH)
  return Math.abs(bytes[pixel]! - bytes[pixel + 1]!) > 75
}

/** Sees somebody in the left half of the middle. */
const segmenter: Segmenter = {
  ...{ width: 32, height: 18 },
  // Columns 8 to 15 of 32 are a quarter to a half of the width: 0.37 is on the person, 0.8 in the
  // room.
  segment: async () =>
    Float32Array.from({ length: 32 * 18 }, (_, at) => (at % 32 >= 8 && at % 32 < 16 ? 1 : 0)),
}
const failing: Segmenter = { ...segmenter, segment: () => Promise.reject(new Error('Out of memory')) }

test('nobody sees the room, not even before it is known who is in it', async () => {
  let loaded: Segmenter | undefined
  const compose = newComposer(newPersonMask(() => loaded))
  const first = room()
  await compose(first, 0)
  expect([isSharp(first, 0.37, 0.5), isSharp(first, 0.8, 0.5)]).toEqual([false, false])

  loaded = segmenter
  const second = room()
  await compose(second, EVERY_MS)
  expect([isSharp(second, 0.37, 0.5), isSharp(second, 0.8, 0.5)]).toEqual([true, false])
})

test('on a busy computer people go with the background, and are there again when it has time', async () => {
  // Only failures count here, however long this computer takes.
  vi.spyOn(performance, 'now').mockReturnValue(0)
  let isBusy = false
  // Chooses at each call, so the same mask, with its count of failures, lives through both the
  // busy and the quiet time.
  const person = { ...segmenter, segment: () => (isBusy ? failing : segmenter).segment(new Float32Array()) }
  const onTooSlow = vi.fn()
  const compose = newComposer(newPersonMask(() => person, onTooSlow))
  const isSeen = async (atMs: number) => {
    const picture = room()
    await compose(picture, atMs)
    expect(isSharp(picture, 0.8, 0.5)).toBe(false)
    return isSharp(picture, 0.37, 0.5)
  }
  expect(await isSeen(0)).toBe(true)
  isBusy = true
  // Four failures stay below the streak of five, and the old mask goes on being used.
  for (let pass = 1; pass < 5; pass += 1) await isSeen(pass * EVERY_MS)
  // The fifth failure gives people up, tells of it once and rests until 2400 ms.
  expect([await isSeen(400), onTooSlow.mock.calls.length]).toEqual([false, 1])
  isBusy = false
  // 500 falls within the rest, so nobody is looked for. At 3000 one good pass is enough, because
  // so long after the last mask the new one counts almost fully.
  expect([await isSeen(500), await isSeen(3000), await isSeen(3100)]).toEqual([false, true, true])
})
