import { type RefObject, useLayoutEffect, useState } from 'react'
import { flushSync } from 'react-dom'

export const TILE_HEIGHT = 98
const LEAST_TILE_WIDTH = 112
/** Drawn above and below what is seen: most of a scroll then draws nothing. */
const MORE_ROWS = 3

type TileRange = { columns: number; first: number; end: number }

/** How many tiles stand side by side, and which ones have to be drawn now, `end` not included. */
export function useVisibleTiles(scroller: RefObject<HTMLElement | null>): TileRange {
  const [range, setRange] = useState<TileRange>({ columns: 1, first: 0, end: 0 })

  useLayoutEffect(() => {
    const element = scroller.current!
    const follow = () => setRange((before) => sameOr(before, tilesInView(element)))
    follow()
    // Drawn a frame later, the tiles would flash in after a jump.
    const followAtOnce = () => flushSync(follow)
    const resizing = new ResizeObserver(followAtOnce)
    resizing.observe(element)
    element.addEventListener('scroll', followAtOnce, { passive: true })
    return () => {
      resizing.disconnect()
      element.removeEventListener('scroll', followAtOnce)
    }
  }, [scroller])

  return range
}

function tilesInView({ clientWidth, clientHeight, scrollTop }: HTMLElement): TileRange {
  const columns = Math.max(1, Math.floor(clientWidth / LEAST_TILE_WIDTH))
  const firstRow = Math.max(0, Math.floor(scrollTop / TILE_HEIGHT) - MORE_ROWS)
  const endRow = Math.ceil((scrollTop + clientHeight) / TILE_HEIGHT) + MORE_ROWS
  return { columns, first: firstRow * columns, end: endRow * columns }
}

const sameOr = (before: TileRange, after: TileRange) =>
  before.columns === after.columns && before.first === after.first && before.end === after.end
    ? before
    : after
