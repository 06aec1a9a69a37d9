import { expect, test } from 'vitest'
import { tileWidth, tileWidthBesideSpotlight } from './tile-size.ts'

const panel = { width: 908, height: 440 }
const column = { width: 328, height: 900 }

test.each([
  { count: 1, place: panel, width: 782 },
  { count: 2, place: panel, width: 450 },
  { count: 4, place: panel, width: 384 },
  { count: 2, place: column, width: 328 },
  { count: 9, place: { width: 0, height: 0 }, width: 0 },
  { count: 0, place: panel, width: 0 },
])('$count pictures in $place.width x $place.height', ({ count, place, width }) => {
  expect(tileWidth(count, place)).toBe(width)
})

test('beside the large picture, the others share what is left', () => {
  expect(tileWidthBesideSpotlight(2, panel)).toBe(156)
})
