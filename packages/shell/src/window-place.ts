import type { Size } from './page-messages.ts'

export type Bounds = { x: number; y: number; width: number; height: number }

/** Without a place of its own, a window opens in the middle of `around`: of its parent, or of the screen. */
export type WantedPlace = Size & { x?: number; y?: number; around?: Bounds }

/** About what a title bar takes. Its true height is known only once there is one. */
const TITLE_HEIGHT = 40

export function placeOn(screen: Bounds, { around: area = screen, ...wanted }: WantedPlace): Bounds {
  const { width, height } = sizeOn(screen, wanted)
  return {
    width,
    height,
    x: wanted.x ?? within(area.x + (area.width - width) / 2, screen.x, screen.width - width),
    y: wanted.y ?? within(area.y + (area.height - height) / 2, screen.y, screen.height - height),
  }
}

/** As much of a size as a screen has room for. */
export const sizeOn = (screen: Size, { width, height }: Size): Size => ({
  width: Math.min(width, screen.width),
  height: Math.min(height, screen.height - TITLE_HEIGHT),
})

const within = (wanted: number, start: number, room: number) =>
  Math.round(Math.max(start, Math.min(wanted, start + room)))
