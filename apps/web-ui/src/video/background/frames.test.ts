/*
 * Gives the same small picture in two layouts, colours in separate planes or in pairs, and expects
 * the same three planes from both.
 */
import { expect, test } from 'vitest'
import { readFrame } from './frames.ts'

/**
 * Four by two pixels, so each colour has only two.
 */
const LIGHT = [10, 20, 30, 40, 50, 60, 70, 80]

test.each([
  { format: 'I420', bytes: [...LIGHT, 1, 2, 101, 102] },
  { format: 'NV12', bytes: [...LIGHT, 1, 101, 2, 102] },
])('cameras that give $format have the same colours', async ({ format, bytes }) => {
  const frame = {
    ...{ format, visibleRect: { width: 4, height: 2 } },
    copyTo: async (into: Uint8Array) => into.set(bytes),
  }
  const { planes } = await readFrame(frame as unknown as VideoFrame)
  expect(planes.map((plane) => [...plane.bytes])).toEqual([LIGHT, [1, 2], [101, 102]])
})
