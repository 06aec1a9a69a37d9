import { useEffect, useEffectEvent } from 'react'

const OPEN_ABOVE = 'dialog[open], [role="menu"]'

/** From anywhere in the window, unless the key was meant for something that is open above, or clears a search. */
export function useEscape(act: () => void) {
  const press = useEffectEvent(({ key, repeat, defaultPrevented, target }: KeyboardEvent) => {
    // Held down, it would go on with the window behind.
    if (key !== 'Escape' || repeat || defaultPrevented || document.querySelector(OPEN_ABOVE)) return
    const isClearing = target instanceof HTMLInputElement && target.type === 'search' && target.value !== ''
    if (!isClearing) act()
  })
  useEffect(() => {
    const closing = new AbortController()
    window.addEventListener('keydown', press, { signal: closing.signal })
    return () => closing.abort()
  }, [])
}
