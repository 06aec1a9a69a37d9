const DEFAULT_TALK_GLOW = '#4cbeff'

/** Any text may come. One that is no colour, as "#rrggbb", gives the usual one. */
export function normalizeTalkGlowColor(text = ''): string {
  const color = text.trim().toLowerCase()
  return /^#[0-9a-f]{6}$/.test(color) ? color : DEFAULT_TALK_GLOW
}
