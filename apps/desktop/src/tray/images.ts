import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { app } from '@brondal/shell/app.ts'
import type { TrayImage } from '@brondal/shell/tray/contract.ts'
import { pngToRgba } from '@brondal/shell/tray/png.ts'
import type { IconMode } from './look.ts'
import { shrink } from './shrink.ts'
import { createTalkOrbImage } from './talk-orb.ts'

/** Panels draw icons in one of these, and larger ones on fine screens. */
const SIZES = [16, 24, 32, 48]
const GREY_STRENGTHS = { muted: 0.55, deafened: 0.4 }

const known = new Map<string, readonly TrayImage[]>()

/** The same pictures each time, so that nothing is sent or drawn anew while they stay. */
export function trayImages(mode: IconMode, talkColor: string): readonly TrayImage[] {
  const key = mode === 'talking' ? talkColor : mode
  const images = known.get(key) ?? drawImages(mode, talkColor)
  // While people drag the colour, each on the way is seen once.
  if (mode === 'talking') for (const color of known.keys()) if (color.startsWith('#')) known.delete(color)
  known.set(key, images)
  return images
}

function drawImages(mode: IconMode, talkColor: string): readonly TrayImage[] {
  if (mode === 'talking') return SIZES.map((size) => createTalkOrbImage(talkColor, size))
  if (mode === 'idle') return loadBaseTrayImages()
  return trayImages('idle', talkColor).map((image) => muteTrayImage(image, GREY_STRENGTHS[mode]))
}

function loadBaseTrayImages(): readonly TrayImage[] {
  const { width, rgba } = pngToRgba(readFileSync(join(app.getResourcesPath(), 'brand/logo-128.png')))
  return SIZES.map((size) => shrink({ size: width, rgba }, size))
}

function muteTrayImage({ size, rgba }: TrayImage, strength: number): TrayImage {
  const grey = new Uint8Array(rgba)
  for (let at = 0; at < grey.length; at += 4) {
    const [red = 0, green = 0, blue = 0] = grey.subarray(at, at + 3)
    grey.fill(Math.round((0.299 * red + 0.587 * green + 0.114 * blue) * strength), at, at + 3)
  }
  return { size, rgba: grey }
}
