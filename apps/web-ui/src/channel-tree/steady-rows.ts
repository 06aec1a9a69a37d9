import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react'
import { isClientTreeNode, type TreeRowData } from '../store/walk-tree.ts'
import { rowHeightIn } from '../table/visible-rows.ts'

/** Whoever has just moved the mouse is about to click. */
const AIMS_FOR_MS = 3000
/** More than these might leave a gap: so many rows are drawn below those in view. */
const MOST_HELD_ROWS = 8

/**
 * Keeps what is in view in its place while rows above it come and go, and the row that people aim at before all others.
 * Where the list cannot scroll that far, the rows are held beside their places until the mouse rests.
 */
export function useSteadyRows(scroller: RefObject<HTMLElement | null>, rows: TreeRowData[]): void {
  const shownRows = useRef(rows)
  /** How high in the window the pointer is. */
  const aim = useRef<number | null>(null)
  // Read before the page changes: a shorter list may not scroll as far.
  const scrollTop = scroller.current?.scrollTop ?? 0

  useEffect(() => {
    const element = scroller.current!
    const listening = new AbortController()
    let resting: ReturnType<typeof setTimeout>
    function follow({ clientY }: MouseEvent) {
      aim.current = clientY
      clearTimeout(resting)
      resting = setTimeout(() => {
        aim.current = null
        release(element)
      }, AIMS_FOR_MS)
    }
    for (const type of ['pointermove', 'pointerdown', 'wheel', 'dragover'] as const) {
      element.addEventListener(type, follow, { passive: true, signal: listening.signal })
    }
    // They may be on their way to a first row that is held out of view.
    element.addEventListener('wheel', () => release(element), { passive: true, signal: listening.signal })
    return () => {
      listening.abort()
      clearTimeout(resting)
    }
  }, [scroller])

  useLayoutEffect(() => {
    const before = shownRows.current
    shownRows.current = rows
    const isAtTop = scrollTop === 0
    if ((isAtTop && aim.current === null) || haveSameOrder(before, rows)) return

    const element = scroller.current!
    const height = rowHeightIn(element)
    const top = scrollTop - heldPixels(element)
    const index =
      aim.current === null
        ? Math.ceil(top / height)
        : Math.floor((top + aim.current - element.getBoundingClientRect().top) / height)
    const wanted = top + rowsMovedBy(before, rows, index) * height
    const most = MOST_HELD_ROWS * height
    // The first row comes back into view once the mouse rests.
    element.scrollTop = isAtTop && wanted <= most ? 0 : wanted
    const missing = element.scrollTop - wanted
    hold(element, aim.current === null || Math.abs(missing) > most ? 0 : missing)
  }, [rows])
}

/** How far below their places the rows are drawn. */
export const heldPixels = (scroller: HTMLElement) =>
  Number.parseFloat(scroller.style.getPropertyValue('--held')) || 0

function hold(scroller: HTMLElement, pixels: number) {
  if (pixels !== heldPixels(scroller)) scroller.style.setProperty('--held', `${pixels}px`)
}

function release(scroller: HTMLElement) {
  const pixels = heldPixels(scroller)
  hold(scroller, 0)
  // Whoever has scrolled meanwhile sees no row move.
  if (scroller.scrollTop > 0) scroller.scrollTop -= pixels
}

/**
 * How many places further down the row at `index` is now. The next one tells it for a row that has gone, and for
 * somebody who has left both neighbours: the tree doesn't follow people to another channel.
 */
export function rowsMovedBy(before: TreeRowData[], rows: TreeRowData[], index: number): number {
  if (before === rows) return 0
  const places = new Map(rows.map(({ node }, place) => [node.id, place]))
  for (let at = Math.max(0, index); at < before.length; at++) {
    const { node } = before[at]!
    const place = places.get(node.id)
    if (place === undefined) continue
    const hasNeighbour = isSame(before[at - 1], rows[place - 1]) || isSame(before[at + 1], rows[place + 1])
    if (hasNeighbour || !isClientTreeNode(node)) return place - at
  }
  return 0
}

const isSame = (a?: TreeRowData, b?: TreeRowData) => a?.node.id === b?.node.id

const haveSameOrder = (before: TreeRowData[], rows: TreeRowData[]) =>
  before.length === rows.length && rows.every((row, at) => isSame(row, before[at]))
