import {
  bindingTokens,
  type HotkeyBinding,
  isMouseBinding,
  MODIFIER_KEYS,
  normalizeBinding,
  normalizeBindingKey,
  SIDE_MODIFIER_KEYS,
} from './binding.ts'
import { countsByPlace, latinKey, latinPlace } from './latin-key.ts'

type Modifiers = { ctrlKey: boolean; altKey: boolean; shiftKey: boolean; metaKey: boolean }
/** What a binding needs of the browser's keyboard and mouse events. */
export type KeyPress = Modifiers & { key: string; code: string }
type MousePress = Modifiers & { button: number }

/** The binding of a pressed key, empty when the key cannot be bound. */
export function captureBinding(event: KeyPress): HotkeyBinding {
  const { key, code, ctrlKey, altKey, shiftKey, metaKey } = event
  // Plus joins the others: with Ctrl, it would leave Ctrl alone.
  if (['Dead', 'Unidentified', '+'].includes(key)) return ''
  const side = sideModifierFromCode(code)
  // A modifier on its own is told by its side. With others held it only joins them.
  if (side?.startsWith('ctrl') && !altKey && !shiftKey) return side
  if (side?.startsWith('alt') && !ctrlKey && !metaKey && !shiftKey) return side
  if (side?.startsWith('shift') && !ctrlKey && !metaKey && !altKey) return side
  // People change between layouts, and the key stays the same.
  const token = capturedToken({ key: latinKey(event), code })
  const isKey = token !== '' && token !== 'dead' && !MODIFIER_KEYS.has(token)
  return [...heldModifiers(event), ...(isKey ? [token] : [])].join('+')
}

/** The binding of a pressed mouse button. The left and right buttons cannot be bound. */
export function captureMouseBinding(event: MousePress): HotkeyBinding {
  const token = mouseTokenFromButton(event.button)
  return token && [...heldModifiers(event), token].join('+')
}

function mouseTokenFromButton(button: number): string {
  return ['', 'mouse3', '', 'mouse4', 'mouse5'][button] ?? ''
}

export function mouseEventMatches(binding: HotkeyBinding, event: MousePress, withOthers = false): boolean {
  if (!isMouseBinding(binding)) return false
  const captured = captureMouseBinding(event)
  return withOthers
    ? bindingTokens(binding).every((token) => captured.split('+').includes(token))
    : normalizeBinding(binding) === captured
}

/** The tokens under which a held key counts: by what it types, and by where it lies if that names no other key. */
export function eventKeyTokens(event: Pick<KeyPress, 'key' | 'code'>): Set<string> {
  const tokens = [capturedToken(event), countsByPlace(event) ? latinPlace(event.code) : '']
  return new Set(tokens.filter((token) => token && token !== 'dead' && !MODIFIER_KEYS.has(token)))
}

export function sideModifierFromCode(code: string): string | null {
  const token = normalizeBindingKey(code)
  return SIDE_MODIFIER_KEYS.has(token) ? token : null
}

function capturedToken({ key, code }: Pick<KeyPress, 'key' | 'code'>): string {
  if (isSpace(key, code)) return 'space'
  // Where other layouts have the minus key, that place types another character, such as "ß".
  if ((code === 'Minus' && /^[-_]$/.test(key)) || code === 'NumpadSubtract') return '-'
  if (code === 'NumpadMultiply') return '*'
  // Chromium says this of keys that type nothing in the layout, such as F19 and F24.
  if (key === '\0') return normalizeBindingKey(code)
  return key.length === 1 ? key.toLowerCase() : normalizeBindingKey(key)
}

function isSpace(key: string, code: string): boolean {
  return key === ' ' || key === 'Spacebar' || code === 'Space'
}

function heldModifiers({ ctrlKey, altKey, shiftKey, metaKey }: Modifiers): string[] {
  return [ctrlKey || metaKey ? 'ctrl' : '', altKey ? 'alt' : '', shiftKey ? 'shift' : ''].filter(Boolean)
}
