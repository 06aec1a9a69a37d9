import { type CSSProperties, type ReactNode, useLayoutEffect, useState } from 'react'
import { TILE_GAP, tileWidth, tileWidthBesideSpotlight } from './tile-size.ts'
import './tile-grid.css'

/** Pictures side by side, as large as the place allows. */
export function TileGrid({
  count,
  hasSpotlight = false,
  children,
}: {
  /** Of those that are seen. */
  count: number
  /** One of them has the class "spotlit", and nearly all of the place. */
  hasSpotlight?: boolean
  children: ReactNode
}) {
  const [grid, setGrid] = useState<HTMLElement | null>(null)
  const [size, setSize] = useState({ width: 0, height: 0 })

  useLayoutEffect(() => {
    if (!grid) return
    const measure = () => setSize({ width: grid.clientWidth, height: grid.clientHeight })
    measure()
    // That of another window would rest while this one is out of view.
    const { ResizeObserver } = grid.ownerDocument.defaultView as typeof globalThis & Window
    const observer = new ResizeObserver(measure)
    observer.observe(grid)
    return () => observer.disconnect()
  }, [grid])

  const hasOthersBelow = hasSpotlight && count > 1
  const width = hasOthersBelow ? tileWidthBesideSpotlight(count, size) : tileWidth(count, size)
  return (
    <div
      ref={setGrid}
      hidden={count === 0}
      className={hasOthersBelow ? 'tile-grid with-spotlight' : 'tile-grid'}
      style={{ '--tile-width': `${width}px`, '--tile-gap': `${TILE_GAP}px` } as CSSProperties}
    >
      {children}
    </div>
  )
}
