/**
 * People type as soon as they see a window. What comes before the page has a field for it goes into the first one
 * that gets the focus. The storage of the window carries it from the start page to the first real one.
 */
export function holdEarlyText() {
  const stored = 'shell: typed early'
  const enter = '\n'
  const settlesAfterMs = 100
  const patienceAfterLoadMs = 2000

  let text = sessionStorage.getItem(stored) ?? ''
  let field: HTMLElement | undefined
  const ending = new AbortController()
  const heeding = { capture: true, signal: ending.signal }
  addEventListener('keydown', hold, heeding)
  addEventListener('keypress', refuseHeld, heeding)
  addEventListener('focusin', waitForField, heeding)
  // Whoever clicks has gone on to something else.
  addEventListener('pointerdown', insert, heeding)
  addEventListener('load', () => setTimeout(insert, patienceAfterLoadMs), heeding)

  function hold(event: KeyboardEvent) {
    const { key, repeat, ctrlKey, metaKey, altKey } = event
    if ((ctrlKey || metaKey || altKey) && !event.getModifierState('AltGraph')) return
    if (text.endsWith(enter)) return
    // A key that is held since before the page was there has written elsewhere.
    if (repeat) event.preventDefault()
    else if (key.length === 1) text += key
    else if (key === 'Backspace') text = text.slice(0, -1)
    // Nobody confirms a form unseen, unless they have filled it in.
    else if (key === 'Enter' && !field && text.trim()) text += enter
    // What follows is meant for another field.
    else if (key === 'Tab' || key === 'Enter') return field ? insert() : stopHolding()
    else return
    sessionStorage.setItem(stored, text)
    if (!field) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }

  function stopHolding() {
    removeEventListener('keydown', hold, true)
    removeEventListener('keypress', refuseHeld, true)
  }

  /** The field may get the focus between a key and its letter, which is held already. */
  function refuseHeld(event: KeyboardEvent) {
    if (field) event.preventDefault()
  }

  /** Pages fill a field and mark its text a moment after they have given it the focus. */
  function waitForField(event: FocusEvent) {
    const [target] = event.composedPath()
    if (field || !(target instanceof HTMLElement) || !target.matches(':read-write')) return
    field = target
    setTimeout(insert, settlesAfterMs)
  }

  function insert() {
    if (ending.signal.aborted) return
    ending.abort()
    sessionStorage.removeItem(stored)
    if (!text.trim() || !field?.matches(':focus')) return
    document.execCommand('insertText', false, text.replace(enter, ''))
    const { form } = field as HTMLInputElement
    // The page first takes in what has been typed.
    if (text.endsWith(enter)) setTimeout(() => form?.requestSubmit())
  }
}
