import type { Typing } from '@brondal/shared/hotkeys/typing.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'

/** What takes letters, or a blank. A slider does not: people talk on after they have moved it. */
const FIELDS = 'input:not([type="range"]), textarea, select, [role^="menu"]'
const MESSAGE_FIELD = '.chat-composer textarea'

let captures = 0
let told: Typing | undefined

/** What the keyboard is for in this window, as long as it has the focus. */
export function typingNow(): Typing {
  const focused = document.activeElement
  if (captures > 0) return 'capture'
  if (!focused) return 'nothing'
  if (focused.matches(MESSAGE_FIELD) && !(focused as HTMLTextAreaElement).value.trim()) return 'emptyMessage'
  // Menus and questions of the shell lie beside the page.
  const isBesidePage = !focused.closest('body') && focused !== document.documentElement
  const isField =
    isBesidePage || (focused as HTMLElement).isContentEditable || focused.closest(FIELDS) !== null
  return isField ? 'field' : 'nothing'
}

const TEXT_FIELDS = 'textarea, input:not([type="range"], [type="checkbox"], [type="radio"])'

/** Whether people are in the middle of writing something. */
export function isWritingNow(): boolean {
  const focused = document.activeElement
  return (
    document.hasFocus() &&
    focused?.matches(TEXT_FIELDS) === true &&
    (focused as HTMLInputElement).value.trim() !== ''
  )
}

/** Tells the main process, which hears of the keys as well. */
export function reportTyping(): void {
  const typing = typingNow()
  if (typing === told || !isServed('voice.setTyping')) return
  told = typing
  brondalInvoke('voice.setTyping', typing).catch(console.error)
}

/** Reports what follows from what people do. Whoever changes a field by other means reports it as well. */
export function followTyping(): void {
  // At the window they also hear of a menu of the shell, which hides that it takes the focus.
  for (const change of ['focusin', 'focusout', 'input', 'keyup'])
    window.addEventListener(change, reportTyping, true)
  reportTyping()
}

export function startCapture(): void {
  captures += 1
  reportTyping()
}

export function endCapture(): void {
  captures -= 1
  reportTyping()
}
