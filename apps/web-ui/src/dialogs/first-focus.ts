import { useEffect } from 'react'

/** Gives the keyboard to what a window has opened for, as soon as that is there. Whoever was quicker keeps it. */
export function useFirstFocus(selector: string, isThere = true): void {
  useEffect(() => {
    if (isThere && document.activeElement === document.body)
      document.querySelector<HTMLElement>(selector)?.focus()
  }, [selector, isThere])
}
