import { useEffect, useEffectEvent } from 'react'

/** From anywhere in the window, unless the key was meant for something that is open above. */
export function useEscape(act: () => void) {
  const press = useEffectEvent(({ key, defaultPrevented }: KeyboardEvent) => {
    if (key === 'Escape' && !defaultPrevented && !document.querySelector('dialog[open]')) act()
  })
  useEffect(() => {
    const closing = new AbortController()
    window.addEventListener('keydown', press, { signal: closing.signal })
    return () => closing.abort()
  }, [])
}
