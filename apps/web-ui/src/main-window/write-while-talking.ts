import { sideModifierFromCode } from '@brondal/shared/hotkeys/capture.ts'

/**
 * Whoever holds Ctrl or Alt to talk goes on writing: the letters that they press meanwhile are no shortcuts. It has to
 * hear of keys before everybody else does.
 */
export function writeWhileTalking(isTalkKey: (event: KeyboardEvent) => boolean, signal: AbortSignal): void {
  /** The side modifiers that are down, and whether they are held to talk. */
  const modifiers = new Map<string, boolean>()
  const isOnlyTalk = (kind: 'ctrl' | 'alt') => {
    const held = [...modifiers].filter(([modifier]) => modifier.startsWith(kind))
    return held.length > 0 && held.every(([, talks]) => talks)
  }

  function press(event: KeyboardEvent) {
    const modifier = sideModifierFromCode(event.code)
    if (modifier) {
      modifiers.set(modifier, isTalkKey(event))
      if (!modifiers.get(modifier)) return
      // On its own, Alt would lead to the menus.
      event.preventDefault()
      event.stopImmediatePropagation()
      return
    }
    if (event.key.length > 1 && event.key !== 'Backspace') return
    const ctrlKey = event.ctrlKey && !isOnlyTalk('ctrl')
    const altKey = event.altKey && !isOnlyTalk('alt')
    if (ctrlKey === event.ctrlKey && altKey === event.altKey) return
    event.preventDefault()
    event.stopImmediatePropagation()
    const { key, code, shiftKey, metaKey, repeat, target } = event
    const meant = { key, code, shiftKey, metaKey, repeat, ctrlKey, altKey, bubbles: true, cancelable: true }
    const isWritten = target!.dispatchEvent(new KeyboardEvent('keydown', meant))
    if (isWritten && !ctrlKey && !altKey && !metaKey) write(key)
  }
  const release = ({ code }: KeyboardEvent) => modifiers.delete(sideModifierFromCode(code) ?? '')

  window.addEventListener('keydown', press, { capture: true, signal })
  window.addEventListener('keyup', release, { capture: true, signal })
  window.addEventListener('blur', () => modifiers.clear(), { signal })
}

/** Pages can write into the field that has the focus, but not press a key there. */
function write(key: string): void {
  if (key === 'Backspace') document.execCommand('delete')
  else document.execCommand('insertText', false, key)
}
