import { create } from 'zustand'
import { brondalInvoke, brondalOn } from '../../bridge/brondal.ts'

/** The window of its own in which people watch the others. */
export const useVideoWindow = create(() => ({
  isOpen: false,
  /** Until then, the pictures stay where they were. */
  hasPictures: false,
  isMaximized: false,
  isFullscreen: false,
}))

/** One that is open already comes forward. */
export function openVideoWindow(): void {
  if (useVideoWindow.getState().isOpen) control('focus')
  else useVideoWindow.setState({ isOpen: true })
}

export const closeVideoWindow = (): void => useVideoWindow.setState(useVideoWindow.getInitialState(), true)

export const toggleMaximized = (): void =>
  void control(useVideoWindow.getState().isFullscreen ? 'exit-fullscreen' : 'toggle-maximize')

/** While it is open, until the returned function is called. */
export function followVideoWindow(): () => void {
  control('get')
  return brondalOn('app.videoWindowChanged', take)
}

type State = { ok: boolean; maximized: boolean; fullscreen: boolean }

function take({ ok, maximized, fullscreen }: State): void {
  if (ok) useVideoWindow.setState({ isMaximized: maximized, isFullscreen: fullscreen })
}

function control(action: 'get' | 'focus' | 'toggle-maximize' | 'exit-fullscreen'): void {
  brondalInvoke('app.controlVideoWindow', { action }).then(take, () => {})
}
