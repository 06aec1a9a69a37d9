import { useEffect, useLayoutEffect, useState } from 'react'

/**
 * What people have begun to write in this window, by place. When the page crashes, the next one finds it in the name of
 * the window: Chromium keeps that in its memory, and writes it on no disk.
 */
const begun: Record<string, unknown> = {}
const before = readName()

/** What they had begun there when a page crashed. */
export const begunBefore = <Begun>(place: string) => before[place] as Begun | undefined

export function keepBegun(place: string, value: unknown): void {
  delete before[place]
  begun[place] = value
  window.name = JSON.stringify({ ...before, ...begun })
}

/** Keeps it for as long as the view is there. */
export function useKeptBegun(place: string, value: unknown): void {
  useEffect(() => {
    keepBegun(place, value)
    return () => keepBegun(place, undefined)
  }, [place, value])
}

/** `useState` for a longer text. */
export function useBegunText(place: string, first = '') {
  const [text, setText] = useState(first)
  useLayoutEffect(() => {
    const written = begunBefore<string>(place)
    // In a field that is there already, people go on at the end.
    if (written !== undefined) setText(written)
  }, [place])
  useKeptBegun(place, text)
  return [text, setText] as const
}

function readName(): Record<string, unknown> {
  if (!window.name.startsWith('{')) return {}
  const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
  // Before a page is loaded anew, people are asked whether they want to lose it. One that has crashed leaves no trace.
  const isDiscarded = start?.type === 'reload' && start.unloadEventStart > 0
  return isDiscarded ? {} : JSON.parse(window.name)
}
