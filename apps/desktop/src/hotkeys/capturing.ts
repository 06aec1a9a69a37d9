import { BrowserWindow } from '@brondal/shell/index.ts'

const capturing = new WeakSet<BrowserWindow>()

/** Each page says when the next key becomes a hotkey. */
export function setCapturing(window: BrowserWindow, isCapturing: boolean): void {
  if (isCapturing) capturing.add(window)
  else capturing.delete(window)
}

/** Whoever has gone over to their game records nothing. */
export function isCapturing(): boolean {
  const window = BrowserWindow.getFocusedWindow()
  return window !== null && capturing.has(window)
}
