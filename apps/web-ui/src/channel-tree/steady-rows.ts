import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react'
import type { TreeRowData } from '../store/walk-tree.ts'
import { rowHeightIn } from '../table/visible-rows.ts'

/** Whoever has just moved the mouse is about to click or to drop. */
const AIMS_FOR_MS = 10_000
const AIMING = ['pointermove', 'pointerdown', 'wheel', 'dragenter', 'dragover'] as const

/**
 * Keeps what is in view in its place while rows above it come and go, and the row that people aim at before all others,
 * as far as the list can scroll.
 */
export function useSteadyRows(scroller: RefObject<HTMLElement | null>, rows: TreeRowData[]): void {
  const shownRows = useRef(rows)
  const aim = useRef({ clientY: 0, at: Number.NEGATIVE_INFINITY })
  /** How far the list has moved from its top without anybody scrolling. */
  const pushed = useRef(0)
  // Read before the page changes: a shorter list may not scroll as far.
  const scrollTop = scroller.current?.scrollTop ?? 0

  useEffect(() => {
    const element = scroller.current!
    const listening = new AbortController()
    const options = { passive: true, signal: listening.signal }
    const follow = ({ clientY }: MouseEvent) => {
      aim.current = { clientY, at: performance.now() }
    }
    for (const type of AIMING) element.addEventListener(type, follow, options)
    const leave = () => {
      aim.current.at = Number.NEGATIVE_INFINITY
      if (element.scrollTop === pushed.current) element.scrollTop = 0
    }
    element.addEventListener('pointerleave', leave, options)
    return () => listening.abort()
  }, [scroller])

  useLayoutEffect(() => {
    const before = shownRows.current
    shownRows.current = rows
    const isAiming = performance.now() - aim.current.at < AIMS_FOR_MS
    if ((scrollTop === 0 && !isAiming) || haveSameOrder(before, rows)) return

    const element = scroller.current!
    const height = rowHeightIn(element)
    const index = isAiming
      ? Math.floor((scrollTop + aim.current.clientY - element.getBoundingClientRect().top) / height)
      : Math.ceil(scrollTop / height)
    element.scrollTop = scrollTop + rowsMovedBy(before, rows, index) * height
    if (scrollTop === 0 || scrollTop === pushed.current) pushed.current = element.scrollTop
  }, [rows])
}

/**
 * How many places further down the row at `index` is now. The next one tells it for a row that has gone, also to another
 * channel.
 */
export function rowsMovedBy(before: TreeRowData[], rows: TreeRowData[], index: number): number {
  if (before === rows) return 0
  const places = new Map(rows.map(({ node }, place) => [node.id, place]))
  for (let at = Math.max(0, index); at < before.length; at++) {
    const { node } = before[at]!
    const place = places.get(node.id)
    if (place !== undefined && rows[place]!.node.parentId === node.parentId) return place - at
  }
  return 0
}

const haveSameOrder = (before: TreeRowData[], rows: TreeRowData[]) =>
  before.length === rows.length && rows.every(({ node }, at) => node.id === before[at]!.node.id)
