/** A field is filled in, and its text marked, when it gets the keyboard. */
const SETTLES_AFTER_MS = 100
const MOST_WAITS = 10
const EDITS = /^(?:Arrow|Delete$|End$|Home$|Tab$)/

let waits = 0
let letters = ''
let listening: AbortController | undefined
/** Whether the field should be there by now. */
let isSettling = false

/** What people have typed for a field that is still to come. Undefined when none is. */
export const heldLetters = (): string | undefined => listening && letters

/**
 * People choose something and type on at once. This holds their letters for the field that gets the keyboard next, unless
 * they have gone on to something else. Answers what ends the wait.
 */
export function holdLetters(): () => void {
  if (!listening) listen()
  waits += 1
  isSettling = false
  return () => {
    isSettling = true
    setTimeout(release, SETTLES_AFTER_MS)
  }
}

/** For a field that is there in a moment. */
export function holdNextLetters(): void {
  holdLetters()()
}

/** Takes them away, for a field in another window. */
export function takeLetters(): string {
  const taken = letters
  letters = ''
  return taken
}

/** What people have typed in another window goes before what they type here. */
export function addLetters(before: string): void {
  const release = holdLetters()
  letters = before + letters
  release()
}

function listen(): void {
  listening = new AbortController()
  const options = { capture: true, signal: listening.signal }
  window.addEventListener('keydown', hold, options)
  window.addEventListener('pointerdown', ({ target }) => isInMenu(target) || letGo(), options)
}

function letGo(): void {
  listening?.abort()
  listening = undefined
}

function hold(event: KeyboardEvent): void {
  const { key, ctrlKey, altKey, metaKey, target } = event
  // Nothing that is written here begins with a blank: people talk with it.
  if (isInMenu(target) || (!letters && (key === ' ' || isWriting()))) return
  const isShortcut = (ctrlKey || altKey || metaKey) && key.length === 1 && !event.getModifierState('AltGraph')
  if (isShortcut || EDITS.test(key) || (key === 'Backspace' && !letters)) {
    letGo()
    return
  }
  // Whoever confirms a form has filled it in.
  if (key === 'Enter' && letters && isSettling && insertLetters()) return
  if (key === 'Backspace') letters = letters.slice(0, -1)
  else if (key.length === 1) letters += key
  else return
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** Menus lie beside the page, and choose their entries by letters. */
const isInMenu = (target: EventTarget | null) => target instanceof Element && !target.closest('body')

/** Whoever is in the middle of a text, or in the field already, goes on there. */
function isWriting(): boolean {
  const field = document.activeElement
  const isTaking = field?.matches(':read-write') && !field.closest('[aria-busy="true"]')
  return Boolean(isTaking && (isSettling || (field as HTMLInputElement).value))
}

function release(patience = MOST_WAITS): void {
  // On a busy computer, the field takes a while.
  if (waits === 1 && letters && !insertLetters() && patience > 0) {
    setTimeout(release, SETTLES_AFTER_MS, patience - 1)
    return
  }
  waits -= 1
  if (waits > 0) return
  letGo()
  letters = ''
}

/** Answers whether there is a field that takes them. */
function insertLetters(): boolean {
  const field = document.activeElement
  if (!field?.matches(':read-write') || field.closest('[aria-busy="true"]')) return false
  return document.execCommand('insertText', false, takeLetters())
}
