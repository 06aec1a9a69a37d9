import {
  bindingModifiers,
  bindingTokens,
  type HotkeyBinding,
  isMouseBinding,
  MODIFIER_KEYS,
} from './binding.ts'

/** What the keyboard is for in a window, apart from hotkeys. */
export type Typing =
  | 'nothing'
  /** People could write a message, but have not begun. */
  | 'emptyMessage'
  /** A field, or a menu: its entries are chosen by their letters. */
  | 'field'
  /** The next key becomes a hotkey, whichever it is. */
  | 'capture'

/** Whether a hotkey has to keep still, because people need its keys for what they are doing. */
export function isTyped(binding: HotkeyBinding, typing: Typing): boolean {
  if (typing === 'capture') return true
  if (typing === 'nothing' || !isUsedByFields(binding)) return false
  // No message begins with a blank, so people talk with it until they write.
  return typing === 'field' || bindingTokens(binding).at(-1) !== 'space'
}

const MOVING_AND_DELETING = [
  'enter',
  'backspace',
  'delete',
  'home',
  'end',
  'arrowleft',
  'arrowright',
  'arrowup',
  'arrowdown',
]
const WITH_CTRL: ReadonlySet<string> = new Set([...MOVING_AND_DELETING, 'a', 'c', 'v', 'x', 'y', 'z'])
const ALONE: ReadonlySet<string> = new Set([
  ...MOVING_AND_DELETING,
  'space',
  'tab',
  'escape',
  'insert',
  // With NumLock, this key of the number pad is the 5.
  'clear',
  'pageup',
  'pagedown',
])

/** Whether a field writes, moves or edits with these keys, in whatever program. */
export function isUsedByFields(binding: HotkeyBinding): boolean {
  const key = bindingTokens(binding).at(-1) ?? ''
  const { ctrl, alt } = bindingModifiers(binding)
  if (alt || MODIFIER_KEYS.has(key) || isMouseBinding(binding)) return false
  return ctrl ? WITH_CTRL.has(key) : isWritingKey(key)
}

/**
 * Whether some program writes or edits with these keys. A terminal takes a letter with Ctrl or Alt for text as well, but
 * no program one with both.
 */
export function isUsedByPrograms(binding: HotkeyBinding): boolean {
  const key = bindingTokens(binding).at(-1) ?? ''
  const { ctrl, alt } = bindingModifiers(binding)
  return !(ctrl && alt) && !MODIFIER_KEYS.has(key) && !isMouseBinding(binding) && isWritingKey(key)
}

const isWritingKey = (key: string) => ALONE.has(key) || /^(?:(?:numpad|intl).+|backquote|.)$/u.test(key)
