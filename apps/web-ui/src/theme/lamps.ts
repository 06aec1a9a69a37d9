/**
 * The colour of a lamp, and the filters that give it to a picture of a lamp: "on" for a lit one, "off" for an idle one.
 * Our own lamps are drawn in their colour, but a theme may show pictures.
 */
export type Lamp = { name: `--${string}`; onHue: number; offHue: number }

/** How much of a colour's saturation and lightness the pictures can take. */
const LIT = { saturation: 0.75, bias: 0.55, scale: 1.1, darkest: 0.7, brightest: 1.55 }
const IDLE = { saturation: 0.7, bias: 0.35, scale: 0.9, darkest: 0.55, brightest: 0.95 }
const IDLE_DARKENING = 0.42

/** The colour is "#" and six digits. */
export function applyTalkLampVars(
  style: CSSStyleDeclaration,
  { name, onHue, offHue }: Lamp,
  color: string,
): void {
  const rgb = parseHex(color)
  const on = talkGlowFilterVars(rgb, onHue, LIT)
  const off = talkGlowFilterVars(
    rgb.map((channel) => channel * (1 - IDLE_DARKENING)),
    offHue,
    IDLE,
  )
  style.setProperty(name, color)
  style.setProperty(`${name}-soft`, `rgba(${rgb.join(', ')}, 0.85)`)
  for (const [state, filter] of Object.entries({ on, off })) {
    for (const [part, value] of Object.entries(filter)) style.setProperty(`${name}-${part}-${state}`, value)
  }
}

const parseHex = (color: string) => [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16))

function talkGlowFilterVars(rgb: number[], baseHue: number, set: typeof LIT) {
  const { hue, saturation, lightness } = rgbToHsl(rgb)
  const bright = limited(set.bias + lightness * set.scale, set.darkest, set.brightest)
  return {
    hue: `${Math.round(normalizeHueDelta(hue - baseHue))}deg`,
    sat: shortest(limited(saturation / set.saturation, 0.35, 2.4)),
    bright: shortest(bright),
  }
}

/** The shorter way around the circle. */
const normalizeHueDelta = (degrees: number) => degrees - 360 * Math.round(degrees / 360)
const limited = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value))
const shortest = (value: number) => String(Number(value.toFixed(2)))

function rgbToHsl(rgb: number[]) {
  const [r = 0, g = 0, b = 0] = rgb.map((channel) => channel / 255)
  const max = Math.max(r, g, b)
  const spread = max - Math.min(r, g, b)
  const lightness = max - spread / 2
  if (spread === 0) return { hue: 0, saturation: 0, lightness }
  const sixth = max === r ? (g - b) / spread : max === g ? (b - r) / spread + 2 : (r - g) / spread + 4
  return {
    hue: (sixth * 60 + 360) % 360,
    saturation: spread / (1 - Math.abs(2 * lightness - 1)),
    lightness,
  }
}
