import { useEffect, useEffectEvent } from 'react'

const OPEN_ABOVE = 'dialog[open], [role="menu"]'

/**
 * From anywhere in the window, unless the key was meant for something that is open above, or clears a search. `view` is
 * another window that this page draws in.
 */
export function useEscape(act: () => void, view: Window = window) {
  const press = useEffectEvent(({ key, repeat, defaultPrevented, target }: KeyboardEvent) => {
    // Held down, it would go on with the window behind.
    if (key !== 'Escape' || repeat || defaultPrevented || view.document.querySelector(OPEN_ABOVE)) return
    const isClearing = target instanceof HTMLInputElement && target.type === 'search' && target.value !== ''
    if (!isClearing) act()
  })
  useEffect(() => {
    const closing = new AbortController()
    view.addEventListener('keydown', press, { signal: closing.signal })
    return () => closing.abort()
  }, [view])
}
