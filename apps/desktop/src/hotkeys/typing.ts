import type { Typing } from '@brondal/shared/hotkeys/typing.ts'
import { BrowserWindow } from '@brondal/shell/index.ts'

const typingIn = new WeakMap<BrowserWindow, Typing>()

/** Each page says what the keyboard is for in its window. */
export const setTyping = (window: BrowserWindow, typing: Typing) => void typingIn.set(window, typing)

/** Nobody types in a window without the focus: people have gone over to their game. */
export function typingNow(): Typing {
  const window = BrowserWindow.getFocusedWindow()
  return (window && typingIn.get(window)) ?? 'nothing'
}
