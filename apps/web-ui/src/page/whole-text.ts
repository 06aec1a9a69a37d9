import type { PointerEvent } from 'react'

/** Gives a text that is cut off a tooltip, once somebody points at it. */
export function tellWholeText({ currentTarget: element }: PointerEvent<HTMLElement>): void {
  element.title = element.scrollWidth > element.clientWidth ? element.textContent : ''
}
