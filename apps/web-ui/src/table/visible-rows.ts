import { type RefObject, useLayoutEffect, useState } from 'react'
import { flushSync } from 'react-dom'

const USUAL_ROW_HEIGHT = 22
/** Rows come and go in steps, and some more than are seen are drawn: most of a scroll then draws nothing. */
const STEP = 8

type RowRange = { first: number; end: number }

/** The rows of a long list that have to be drawn now, `end` not included. */
export function useVisibleRows(scroller: RefObject<HTMLElement | null>): RowRange {
  const [range, setRange] = useState<RowRange>({ first: 0, end: 6 * STEP })

  useLayoutEffect(() => {
    const element = scroller.current!
    setRange(rowsInView(element))
    // Drawn a frame later, the rows would flash in after a jump.
    const follow = () => flushSync(() => setRange((before) => sameOr(before, rowsInView(element))))
    const resizing = new ResizeObserver(follow)
    resizing.observe(element)
    element.addEventListener('scroll', follow, { passive: true })
    return () => {
      resizing.disconnect()
      element.removeEventListener('scroll', follow)
    }
  }, [scroller])

  return range
}

/** The places of those rows, and of some that stay in the page although they are out of view. */
export function rowsToDraw({ first, end }: RowRange, rowCount: number, kept: number[]): number[] {
  const inView = Array.from({ length: Math.max(0, Math.min(end, rowCount) - first) }, (_, at) => first + at)
  const others = kept.filter((index) => index >= 0 && index < rowCount && (index < first || index >= end))
  return [...inView, ...new Set(others)].sort((a, b) => a - b)
}

/** All rows have one height, which the theme gives. */
export function rowHeightIn(scroller: HTMLElement): number {
  return scroller.querySelector('[data-row]')?.getBoundingClientRect().height || USUAL_ROW_HEIGHT
}

export const rowsPerPage = (scroller: HTMLElement) =>
  Math.max(1, Math.floor(scroller.clientHeight / rowHeightIn(scroller)) - 1)

/** Scrolls no further than it takes to see the whole row. */
export function scrollToRow(scroller: HTMLElement, index: number): void {
  const height = rowHeightIn(scroller)
  const top = index * height
  const lowest = top + height - scroller.clientHeight
  scroller.scrollTop = Math.min(top, Math.max(lowest, scroller.scrollTop))
}

function rowsInView(scroller: HTMLElement): RowRange {
  const height = rowHeightIn(scroller)
  const first = scroller.scrollTop / height
  const end = (scroller.scrollTop + scroller.clientHeight) / height
  return { first: Math.max(0, Math.floor(first / STEP - 1) * STEP), end: Math.ceil(end / STEP + 1) * STEP }
}

const sameOr = (before: RowRange, after: RowRange) =>
  before.first === after.first && before.end === after.end ? before : after
