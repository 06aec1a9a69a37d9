import type { MouseEvent } from 'react'

/** The pointer, or the lower edge of what the keyboard has pressed. */
export function menuPoint({
  clientX,
  clientY,
  currentTarget,
}: Pick<MouseEvent, 'clientX' | 'clientY' | 'currentTarget'>): [number, number] {
  if (clientX || clientY) return [clientX, clientY]
  const { left, bottom } = currentTarget.getBoundingClientRect()
  return [left, bottom]
}
