import { useEffect, useEffectEvent } from 'react'

const OPEN_ABOVE = 'dialog[open], [role="menu"]'

/** In a search field with something in it, Escape only clears that. */
export const isClearingSearch = (target: EventTarget | null) =>
  target instanceof HTMLInputElement && target.type === 'search' && target.value !== ''

/**
 * From anywhere in the window, unless the key was meant for something that is open above, or clears a search. `view` is
 * another window that this page draws in.
 */
export function useEscape(act: () => void, view: Window = window) {
  useFreeKey('Escape', isClearingSearch, act, view)
}

/** Whoever writes, or works with something else, needs the key for that. */
export function useFreeEnter(act: () => void) {
  useFreeKey('Enter', (target) => target !== document.body, act, window)
}

function useFreeKey(
  wanted: string,
  isUsedBy: (target: EventTarget | null) => boolean,
  act: () => void,
  view: Window,
) {
  const press = useEffectEvent(({ key, repeat, defaultPrevented, target }: KeyboardEvent) => {
    // Held down, it would go on with the window behind.
    if (key !== wanted || repeat || defaultPrevented || view.document.querySelector(OPEN_ABOVE)) return
    if (!isUsedBy(target)) act()
  })
  useEffect(() => {
    const closing = new AbortController()
    view.addEventListener('keydown', press, { signal: closing.signal })
    return () => closing.abort()
  }, [view])
}
