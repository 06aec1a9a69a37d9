import { useCallback, useSyncExternalStore } from 'react'

/** For views: whether an element fills the screen. It may lie in any window. */
export function useFullscreen(element: Element | null): boolean {
  const follow = useCallback(
    (changed: () => void) => {
      const page = element?.ownerDocument
      page?.addEventListener('fullscreenchange', changed)
      return () => page?.removeEventListener('fullscreenchange', changed)
    },
    [element],
  )
  return useSyncExternalStore(follow, () => isFullscreen(element))
}

/** Where the window system refuses it, all stays as it is. */
export function toggleFullscreen(element: Element): void {
  const change = isFullscreen(element) ? element.ownerDocument.exitFullscreen() : element.requestFullscreen()
  change.catch(() => {})
}

const isFullscreen = (element: Element | null) =>
  element !== null && element.ownerDocument.fullscreenElement === element
