/*
 * Draws the talking ball at twice the size and lets shrink bring it down, which smooths it once
 * more.
 */
import type { TrayImage } from '@brondal/shell/tray/contract.ts'
import { shrink } from './shrink.ts'

const SAMPLES = 4
const HIGHLIGHT_POWER = 2.8

/** A shaded ball with a highlight, in a colour as "#rrggbb". */
export function createTalkOrbImage(color: string, size: number): TrayImage {
  // The text must have been normalized already, as nothing is checked here: "#2040ff" gives 32, 64
  // and 255.
  const channels = [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16))
  const edge = size * 2
  const center = (edge - 1) / 2
  const radius = edge * 0.4
  const rgba = new Uint8Array(edge * edge * 4)

  /** Of a point, or nothing beside the ball. */
  function colorAt(x: number, y: number): number[] | undefined {
    const [dx, dy] = [x - center, y - center]
    const distance = Math.hypot(dx, dy)
    if (distance > radius) return undefined
    // Runs from 0 at the top of the ball to 1 at the bottom, so the shade darkens downwards and
    // towards the rim.
    const fromTop = (dy / radius + 1) * 0.5
    const shade = 0.72 + 0.28 * (1 - fromTop) - 0.22 * (distance / radius) ** 2
    const fromHighlight = Math.hypot(dx + radius * 0.28, dy + radius * 0.32)
    const shine = Math.max(0, 1 - fromHighlight / (radius * 0.42)) ** HIGHLIGHT_POWER * 0.75
    return channels.map((channel) => channel * shade + (255 - channel * shade) * shine)
  }

  for (let at = 0; at < edge * edge; at++) {
    const covered: number[][] = []
    for (let sample = 0; sample < SAMPLES * SAMPLES; sample++) {
      const x = (at % edge) + ((sample % SAMPLES) + 0.5) / SAMPLES
      const y = Math.floor(at / edge) + (Math.floor(sample / SAMPLES) + 0.5) / SAMPLES
      const color = colorAt(x, y)
      if (color) covered.push(color)
    }
    if (covered.length === 0) continue
    // Only points on the ball count for the colour, so the rim does not darken. How many there
    // were goes into the opacity: 8 of 16 give 128.
    const average = [0, 1, 2].map((channel) =>
      clampByte(covered.reduce((sum, color) => sum + color[channel]!, 0) / covered.length),
    )
    rgba.set([...average, clampByte((255 * covered.length) / SAMPLES ** 2)], at * 4)
  }
  return shrink({ size: edge, rgba }, size)
}

/**
 * A Uint8Array would wrap a value beyond its range, turning 256 into 0.
 */
const clampByte = (value: number) => Math.min(Math.max(Math.round(value), 0), 255)
