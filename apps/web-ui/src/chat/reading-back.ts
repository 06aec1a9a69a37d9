import { create } from 'zustand'

/**
 * Whether older lines are drawn when they come near the view. They are not from when people type until they scroll: by
 * what a theme moves at a letter, its owner could learn that letter from the pictures that load.
 */
export const useReadingBack = create(() => ({ isReadingBack: true }))

export const readBack = () => useReadingBack.setState({ isReadingBack: true })

export function restWhileTyping(): () => void {
  const closing = new AbortController()
  const rest = () => useReadingBack.setState({ isReadingBack: false })
  window.addEventListener('input', rest, { capture: true, signal: closing.signal })
  return () => closing.abort()
}
