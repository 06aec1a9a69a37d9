import { useEffect, useRef, type WheelEvent } from 'react'

/** For a row of tabs that may be longer than its place: the active one is in view, the wheel leads to the others. */
export function useTabStrip(activeId: string | null) {
  const ref = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const active = activeId !== null && ref.current?.querySelector('[aria-selected="true"]')
    if (active) active.parentElement!.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [activeId])
  return {
    ref,
    onWheel({ currentTarget, deltaX, deltaY }: WheelEvent) {
      if (deltaX === 0) currentTarget.scrollLeft += deltaY
    },
  }
}
