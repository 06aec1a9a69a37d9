/*
 * Checks the tray pictures by single pixels in all four sizes, and the colour text that people may
 * set for talking. The base picture is read from the real resources, so the expected greys are
 * worked out from the idle pixels instead of being written down.
 */
import { join } from 'node:path'
import { app } from '@brondal/shell/app.ts'
import { pngToRgba, rgbaToPng } from '@brondal/shell/tray/png.ts'
import { afterEach, expect, test, vi } from 'vitest'
import { trayImages } from './images.ts'
import { normalizeTalkGlowColor } from './talk-color.ts'

vi.spyOn(app, 'getResourcesPath').mockReturnValue(join(import.meta.dirname, '../../../../resources'))
afterEach(() => vi.restoreAllMocks())

test('each picture is the one that people know, in every size', () => {
  const blue = '#2040ff'
  const pixel = (mode: Parameters<typeof trayImages>[0], column: number) =>
    trayImages(mode, blue).map(({ size, rgba }) => {
      // Four bytes make a pixel. In size 16, the middle of the middle row is (8 * 16 + 8) * 4 =
      // 544.
      const at = (Math.floor(size / 2) * size + Math.floor(size * column)) * 4
      return [...rgba.subarray(at, at + 4)]
    })
  for (const [red = 0, green = 0, strongest = 0, alpha] of pixel('talking', 0.5)) {
    expect([strongest > green && green > red, alpha]).toEqual([true, 255])
  }
  // The ball's radius is 0.4 of the size, so the left edge of the middle row stays empty.
  expect(pixel('talking', 0).map(([, , , alpha]) => alpha)).toEqual([0, 0, 0, 0])
  // Index 3 is the largest size, 48, where 0.1 means column 4.
  const [idle, muted, deafened] = (['idle', 'muted', 'deafened'] as const).map((mode) => pixel(mode, 0.1)[3]!)
  const grey = 0.299 * idle![0]! + 0.587 * idle![1]! + 0.114 * idle![2]!
  expect(muted!.slice(0, 3)).toEqual(Array(3).fill(Math.round(grey * 0.55)))
  expect(deafened!.slice(0, 3)).toEqual(Array(3).fill(Math.round(grey * 0.4)))
  // The very same array has to come back, not just an equal one.
  expect(trayImages('talking', blue)).toBe(trayImages('talking', blue))

  const { size, rgba } = trayImages('idle', blue)[0]!
  expect(pngToRgba(rgbaToPng(size, size, rgba))).toEqual({ width: 16, height: 16, rgba })
})

test.each([
  { text: ' #ABCDEF ', color: '#abcdef' },
  { text: '#abc', color: '#4cbeff' },
  { text: 'abcdef', color: '#4cbeff' },
  { text: undefined, color: '#4cbeff' },
])('$text as the colour of talking', ({ text, color }) => {
  expect(normalizeTalkGlowColor(text)).toBe(color)
})
