import { useRef } from 'react'

/** For menus, which take the focus and give it back to where people were, such as the middle of a chat line. */
export function useBorrowedFocus() {
  const owner = useRef<Element | null>(null)
  return {
    borrow() {
      owner.current ??= document.activeElement
    },
    giveBack() {
      if (owner.current instanceof HTMLElement) owner.current.focus({ preventScroll: true })
      owner.current = null
    },
  }
}
