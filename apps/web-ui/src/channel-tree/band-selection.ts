import { type PointerEvent, type RefObject, useEffect, useRef, useState } from 'react'
import { useClientStore } from '../store/client-store.ts'
import { isClientTreeNode, type TreeRowData } from '../store/walk-tree.ts'
import { rowHeightIn } from '../table/visible-rows.ts'
import { rowsMovedBy } from './steady-rows.ts'

const BEGINS_AFTER_PIXELS = 4

type Band = { from: number; to: number }

/** The people whose rows have their middle in the band. Both heights count from the first row. */
export function collectClientIdsInBand(rows: TreeRowData[], rowHeight: number, { from, to }: Band): string[] {
  const first = Math.max(0, Math.ceil(Math.min(from, to) / rowHeight - 0.5))
  const last = Math.floor(Math.max(from, to) / rowHeight - 0.5)
  return rows
    .slice(first, last + 1)
    .filter(({ node }) => isClientTreeNode(node))
    .map(({ node }) => node.id)
}

/**
 * Selects all the people that a press and a drag pass over. `start` follows the pointer until it is released, and
 * scrolls along at the edges. `box` is where to draw the band meanwhile.
 */
export function useBandSelection(scroller: RefObject<HTMLElement | null>, rows: TreeRowData[]) {
  const [band, setBand] = useState<Band | null>(null)
  const press = useRef<AbortController>(null)
  const shownRows = useRef(rows)
  shownRows.current = rows
  /** The release of a band is no click on the row below it. The next press is meant again. */
  const suppressNextClick = useRef(false)

  useEffect(() => () => press.current?.abort(), [])

  function start({ clientY }: PointerEvent) {
    const element = scroller.current!
    const following = new AbortController()
    const { signal } = following
    press.current?.abort()
    press.current = following

    const heightOf = (y: number) => y - element.getBoundingClientRect().top + element.scrollTop
    const begin = heightOf(clientY)
    const rowsAtBegin = shownRows.current
    let pointer = clientY
    let isDrawn = false
    const met = new Set<string>()

    function stretch() {
      const height = rowHeightIn(element)
      // The band goes on from the same row, wherever that is by now.
      const moved = rowsMovedBy(rowsAtBegin, shownRows.current, Math.floor(begin / height))
      const from = begin + moved * height
      const to = heightOf(pointer)
      isDrawn ||= Math.abs(to - from) > BEGINS_AFTER_PIXELS
      if (!isDrawn) return
      setBand({ from, to })
      const ids = collectClientIdsInBand(shownRows.current, height, { from, to })
      const newIds = ids.filter((id) => !met.has(id))
      if (newIds.length === 0) return
      for (const id of newIds) met.add(id)
      useClientStore.getState().addNodesToSelection(newIds)
    }
    function scrollAlong() {
      if (signal.aborted) return
      requestAnimationFrame(scrollAlong)
      const { top, bottom } = element.getBoundingClientRect()
      const beyond = Math.min(0, pointer - top) + Math.max(0, pointer - bottom)
      if (beyond === 0 || !isDrawn) return
      element.scrollTop += beyond / 4
      stretch()
    }

    window.addEventListener(
      'pointermove',
      (move) => {
        pointer = move.clientY
        stretch()
      },
      { signal },
    )
    for (const end of ['pointerup', 'pointercancel']) {
      window.addEventListener(end, () => following.abort(), { signal })
    }
    signal.addEventListener('abort', () => {
      setBand(null)
      suppressNextClick.current ||= isDrawn
    })
    scrollAlong()
  }

  const box = band && { top: Math.min(band.from, band.to), height: Math.abs(band.to - band.from) }
  return { box, start, suppressNextClick }
}
