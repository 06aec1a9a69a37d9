import { captureBinding } from '@brondal/shared/hotkeys/capture.ts'
import { isTyped, type Typing } from '@brondal/shared/hotkeys/typing.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { heldLetters } from './early-letters.ts'

/** What takes letters, or a blank. A slider does not: people talk on after they have moved it. */
const FIELDS = 'input:not([type="range"]), textarea, select, [role^="menu"]'
/** Nothing that is written here begins with a blank. */
const MESSAGE_FIELD = '.chat-composer textarea, .watch-together-search input'
/** Letters go from there to the message field. */
const CHAT_LOG = '.chat-lines'

/** A field may go with its server. Whoever is still typing must not open the microphone with the next letter. */
const PAUSE_AFTER_MS = 4000
const LEAVES_FIELD = ['Enter', 'Escape', 'Tab']

let captures = 0
/** It runs from one letter to the next. */
let writing: ReturnType<typeof setTimeout> | undefined

/** What the keyboard is for in the window of a document, as long as it has the focus. */
export function typingNow(page = document): Typing {
  const focused = page.activeElement
  if (captures > 0) return 'capture'
  if (!focused) return 'nothing'
  if (heldLetters()) return 'field'
  if (focused.closest(CHAT_LOG)) return 'emptyMessage'
  if (focused.matches(MESSAGE_FIELD) && takesNoBlank(focused as HTMLTextAreaElement)) return 'emptyMessage'
  if (isField(focused) || isStillTyping()) return 'field'
  return heldLetters() === undefined ? 'nothing' : 'emptyMessage'
}

/** Before a message is begun, or when the field takes no letters and people have noticed. */
const takesNoBlank = ({ value, readOnly }: HTMLTextAreaElement) =>
  readOnly ? !isStillTyping() : value.trim() === ''

export function isField(focused: Element): boolean {
  // Menus and questions of the shell lie beside the page.
  const isBesidePage = !focused.closest('body') && focused !== focused.ownerDocument.documentElement
  // Whoever has ticked a box beside a film talks on.
  const fields = focused.ownerDocument === document ? FIELDS : TEXT_FIELDS
  return isBesidePage || (focused as HTMLElement).isContentEditable || focused.closest(fields) !== null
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

/** Says of each key whether people need it for what they are doing, in this window or in one that it draws. */
export function followTyping(view: Window = window): void {
  const page = view.document
  view.addEventListener('input', () => typingNow(page) === 'field' && goOnWriting(), true)
  view.addEventListener(
    'keydown',
    (event) => (isStillTyping() || isLost(event, page)) && followKey(event.key, page),
    true,
  )
  view.addEventListener('pointerdown', stopWriting, true)
  // The main process hears of the keys as well, and the answer goes along.
  view.addEventListener('shell-key', (event) => {
    if (isTyped(captureBinding(event as KeyboardEvent), typingNow(page))) event.preventDefault()
  })
  // The page that was here before may have gone in the middle of it.
  if (view === window) tellCapture()
}

/** People write in a chat that takes nothing, as that of a channel that they have just left. */
const isLost = (event: KeyboardEvent, page: Document) =>
  isLetter(event) && page.activeElement?.matches('.chat-composer textarea[readonly]') === true

type Letter = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'altKey' | 'metaKey'>

export const isLetter = ({ key, ctrlKey, altKey, metaKey }: Letter) =>
  key.length === 1 && key !== ' ' && !ctrlKey && !altKey && !metaKey

function followKey(key: string, page: Document): void {
  const isLeaving = LEAVES_FIELD.includes(key) && isField(page.activeElement ?? page.body)
  if (isLeaving) stopWriting()
  else goOnWriting()
}

/** What people press next belongs to a text, wherever the keyboard is. */
export function goOnWriting(): void {
  clearTimeout(writing)
  writing = setTimeout(stopWriting, PAUSE_AFTER_MS)
}

function stopWriting(): void {
  clearTimeout(writing)
  writing = undefined
}

export function startCapture(): void {
  captures += 1
  if (captures === 1) tellCapture()
}

export function endCapture(): void {
  captures -= 1
  if (captures === 0) tellCapture()
}

/** The system tells the main process of some keys, whatever this page makes of them. */
function tellCapture(): void {
  if (isServed('voice.setCapturing')) brondalInvoke('voice.setCapturing', captures > 0).catch(console.error)
}
