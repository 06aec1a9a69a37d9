import { type RefObject, useLayoutEffect } from 'react'

/** Whoever pressed a button in what lies above the window goes on where they were before. */
export function useReturnedFocus(frame: RefObject<HTMLElement | null>) {
  useLayoutEffect(() => {
    const element = frame.current!
    let before: EventTarget | null = null
    element.addEventListener('focusin', ({ relatedTarget }) => {
      if (!element.contains(relatedTarget as Node | null)) before = relatedTarget
    })
    return () => {
      if (element.contains(document.activeElement) && before instanceof HTMLElement) before.focus()
    }
  }, [frame])
}
