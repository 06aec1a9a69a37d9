import type { KeyboardEvent } from 'react'

const MIRRORED: Record<string, string | undefined> = { ArrowLeft: 'ArrowRight', ArrowRight: 'ArrowLeft' }

/** The pressed key, as if the page ran from left to right. In Persian, the next tab stands to the left of this one. */
export function readingKey({ key, currentTarget }: KeyboardEvent): string {
  const isMirrored = getComputedStyle(currentTarget).direction === 'rtl'
  return (isMirrored && MIRRORED[key]) || key
}
