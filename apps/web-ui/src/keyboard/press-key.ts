const COMMANDS = new Map([
  ['Backspace', 'delete'],
  ['Delete', 'forwardDelete'],
  ['Enter', 'insertLineBreak'],
])
const MOVES = new Map([
  ['ArrowLeft', ['left', 'character']],
  ['ArrowRight', ['right', 'character']],
  ['ArrowUp', ['backward', 'line']],
  ['ArrowDown', ['forward', 'line']],
  ['Home', ['backward', 'lineboundary']],
  ['End', ['forward', 'lineboundary']],
])

/** Whether `pressKey` knows what a key does there. */
export function canPressKey(target: HTMLElement, key: string): boolean {
  return key.length === 1 || key === 'Enter' || (isField(target) && (COMMANDS.has(key) || MOVES.has(key)))
}

/** Does what the browser does with a key where the focus is. Pages can tell of a key, but not press one. */
export function pressKey(
  target: HTMLElement,
  { key, shiftKey, repeat }: KeyboardEventInit & { key: string },
): void {
  const [direction, by] = MOVES.get(key) ?? []
  if (key === 'Enter' && target instanceof HTMLInputElement) target.form?.requestSubmit()
  else if (!isField(target)) {
    if ((key === 'Enter' || key === ' ') && !repeat) target.click()
  } else if (direction) getSelection()?.modify(shiftKey ? 'extend' : 'move', direction, by)
  else if (COMMANDS.has(key)) document.execCommand(COMMANDS.get(key)!)
  else document.execCommand('insertText', false, key)
}

/** Dialogs of the shell lie beside the page, and hide which of their fields has the focus. */
const isField = (target: HTMLElement) => target.matches(':read-write') || !target.closest('body')
