import { sideModifierFromCode } from '@brondal/shared/hotkeys/capture.ts'
import { createAccents } from './accents.ts'
import { scrollPlainly } from './plain-wheel.ts'
import { canPressKey, pressKey } from './press-key.ts'

/**
 * Whoever holds Ctrl or Alt to talk goes on writing: what they press meanwhile is no shortcut. It has to hear of keys
 * before everybody else does.
 */
export function writeWhileTalking(isTalkKey: (event: KeyboardEvent) => boolean, signal?: AbortSignal): void {
  const accents = createAccents()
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
      if (!event.repeat) accents.begin()
      window.addEventListener('wheel', scroll, { passive: false, signal })
      // On its own, Alt would lead to the menus.
      event.preventDefault()
      event.stopImmediatePropagation()
      return
    }
    const target = event.target as HTMLElement
    if (event.key !== 'Dead' && !canPressKey(target, event.key)) return
    const ctrlKey = event.ctrlKey && !isOnlyTalk('ctrl')
    const altKey = event.altKey && !isOnlyTalk('alt')
    if (ctrlKey === event.ctrlKey && altKey === event.altKey) return
    event.preventDefault()
    event.stopImmediatePropagation()
    const { code, shiftKey, metaKey, repeat } = event
    const key = accents.write(event)
    if (!key) return
    const meant = { key, code, shiftKey, metaKey, repeat, ctrlKey, altKey, bubbles: true, cancelable: true }
    const isFree = target.dispatchEvent(new KeyboardEvent('keydown', meant))
    if (isFree && !ctrlKey && !altKey && !metaKey) pressKey(target, meant)
  }
  const scroll = (event: WheelEvent) => event.ctrlKey && isOnlyTalk('ctrl') && scrollPlainly(event)
  function release({ code }: KeyboardEvent) {
    modifiers.delete(sideModifierFromCode(code) ?? '')
    if (modifiers.size === 0) letGo()
  }
  function letGo() {
    modifiers.clear()
    // As long as somebody listens, every turn of the wheel waits for the page.
    window.removeEventListener('wheel', scroll)
  }

  window.addEventListener('keydown', press, { capture: true, signal })
  window.addEventListener('keyup', release, { capture: true, signal })
  window.addEventListener('blur', letGo, { signal })
}
