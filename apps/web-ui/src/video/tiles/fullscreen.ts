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
  const change = isFullscreen(element) ? element.ownerDocument.exitFullscreen() : fillScreen(element)
  change.catch(() => {})
}

/** It takes the keyboard from all that it hides. Afterwards people write on where they were. */
async function fillScreen(element: Element): Promise<void> {
  const page = element.ownerDocument
  const before = page.activeElement as HTMLElement
  await element.requestFullscreen()
  const giveBack = () => {
    if (page.fullscreenElement) return
    page.removeEventListener('fullscreenchange', giveBack)
    if (page.activeElement === page.body) before.focus({ preventScroll: true })
  }
  page.addEventListener('fullscreenchange', giveBack)
}

const isFullscreen = (element: Element | null) =>
  element !== null && element.ownerDocument.fullscreenElement === element
