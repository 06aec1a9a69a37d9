import type { Typing } from '@brondal/shared/hotkeys/typing.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'

/** What takes letters, or a blank. A slider does not: people talk on after they have moved it. */
const FIELDS = 'input:not([type="range"]), textarea, select, [role^="menu"]'
const MESSAGE_FIELD = '.chat-composer textarea'
/** Letters go from there to the message field. */
const CHAT_LOG = '.chat-lines'

/** A field may go with its server. Whoever is still typing must not open the microphone with the next letter. */
const PAUSE_AFTER_MS = 4000
const LEAVES_FIELD = ['Enter', 'Escape', 'Tab']

let captures = 0
/** It runs from one letter to the next. */
let writing: ReturnType<typeof setTimeout> | undefined
let told: Typing | undefined

/** What the keyboard is for in this window, as long as it has the focus. */
export function typingNow(): Typing {
  const focused = document.activeElement
  if (captures > 0) return 'capture'
  if (!focused) return 'nothing'
  if (focused.closest(CHAT_LOG)) return 'emptyMessage'
  if (focused.matches(MESSAGE_FIELD) && takesNoBlank(focused as HTMLTextAreaElement)) return 'emptyMessage'
  return isField(focused) || isStillTyping() ? 'field' : 'nothing'
}

/** Before a message is begun, or when the field has stopped taking letters and people have noticed. */
const takesNoBlank = ({ value, readOnly }: HTMLTextAreaElement) =>
  value.trim() === '' || (readOnly && !isStillTyping())

function isField(focused: Element): boolean {
  // Menus and questions of the shell lie beside the page.
  const isBesidePage = !focused.closest('body') && focused !== document.documentElement
  return isBesidePage || (focused as HTMLElement).isContentEditable || focused.closest(FIELDS) !== null
}

/** Whether people are between two letters of a text, though its field may have gone. */
export const isStillTyping = () => writing !== undefined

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
  window.addEventListener('input', () => typingNow() === 'field' && goOnWriting(), true)
  window.addEventListener('keydown', ({ key }) => isStillTyping() && followKey(key), true)
  window.addEventListener('pointerdown', stopWriting, true)
  // At the window they also hear of a menu of the shell, which hides that it takes the focus.
  for (const change of ['focusin', 'focusout', 'input', 'keyup'])
    window.addEventListener(change, reportTyping, true)
  reportTyping()
}

function followKey(key: string): void {
  const isLeaving = LEAVES_FIELD.includes(key) && isField(document.activeElement ?? document.body)
  if (isLeaving) stopWriting()
  else goOnWriting()
}

function goOnWriting(): void {
  clearTimeout(writing)
  writing = setTimeout(stopWriting, PAUSE_AFTER_MS)
}

function stopWriting(): void {
  clearTimeout(writing)
  writing = undefined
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
