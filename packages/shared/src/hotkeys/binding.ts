import type { TextKey, Translator } from '../i18n/translator.ts'

/** Tokens joined by '+', such as 'ctrl+shift+d' or 'mouse4'. The last one is the key. Empty means unbound. */
export type HotkeyBinding = string

export const SIDE_MODIFIER_KEYS: ReadonlySet<string> = new Set([
  'ctrlleft',
  'ctrlright',
  'altleft',
  'altright',
  'shiftleft',
  'shiftright',
])
export const MODIFIER_KEYS: ReadonlySet<string> = new Set([
  'ctrl',
  'control',
  'alt',
  'shift',
  'meta',
  ...SIDE_MODIFIER_KEYS,
])

/** Names of keys that the system, a layout or an earlier version gives, and the tokens they mean. */
const TOKENS = new Map([
  ['spacebar', 'space'],
  ['leertaste', 'space'],
  ['espacio', 'space'],
  ['espace', 'space'],
  ['control', 'ctrl'],
  ['strg', 'ctrl'],
  ['controlleft', 'ctrlleft'],
  ['controlright', 'ctrlright'],
  ['os', 'meta'],
  // On a Japanese keyboard.
  ['alphanumeric', 'capslock'],
  ['zenkakuhankaku', 'backquote'],
])

/** The token of one part of a binding, or of a key event's `key` or `code`. */
export function normalizeBindingKey(part: string): string {
  const key = part.trim().toLowerCase()
  return TOKENS.get(key) ?? /^(?:key|digit)(.)$/u.exec(key)?.[1] ?? key
}

export function bindingTokens(binding: HotkeyBinding): string[] {
  return binding
    .split('+')
    .map(normalizeBindingKey)
    .filter((token) => token !== '')
}

export function normalizeBinding(binding: HotkeyBinding): HotkeyBinding {
  return bindingTokens(binding).join('+')
}

export function bindingNonModifierKeys(binding: HotkeyBinding): string[] {
  return bindingTokens(binding).filter((token) => !MODIFIER_KEYS.has(token))
}

/** Ctrl, Alt or Shift, without a key or a mouse button. */
export const isOnlyModifiers = (binding: HotkeyBinding): boolean =>
  binding !== '' && bindingNonModifierKeys(binding).length === 0

export function bindingSideModifiers(binding: HotkeyBinding): string[] {
  return bindingTokens(binding).filter((token) => SIDE_MODIFIER_KEYS.has(token))
}

/** Which kinds of modifier a binding names, on whatever side. Meta counts as Ctrl. */
export function bindingModifiers(binding: HotkeyBinding): { ctrl: boolean; alt: boolean; shift: boolean } {
  const tokens = bindingTokens(binding)
  return {
    ctrl: tokens.some((token) => /^(?:ctrl(?:left|right)?|meta)$/.test(token)),
    alt: tokens.some((token) => /^alt(?:left|right)?$/.test(token)),
    shift: tokens.some((token) => /^shift(?:left|right)?$/.test(token)),
  }
}

export function isMouseBinding(binding: HotkeyBinding): boolean {
  return /(?:^|\+)\s*mouse[345]\s*$/i.test(binding)
}

const NAMES = new Map<string, TextKey>([
  ['ctrl', 'hotkeys.ctrl'],
  ['ctrlleft', 'hotkeys.ctrlLeft'],
  ['ctrlright', 'hotkeys.ctrlRight'],
  ['alt', 'hotkeys.alt'],
  ['altleft', 'hotkeys.altLeft'],
  ['altright', 'hotkeys.altRight'],
  ['shift', 'hotkeys.shift'],
  ['shiftleft', 'hotkeys.shiftLeft'],
  ['shiftright', 'hotkeys.shiftRight'],
  ['space', 'hotkeys.space'],
  ['mouse3', 'hotkeys.middleButton'],
  ['mouse4', 'hotkeys.mouseButton'],
  ['mouse5', 'hotkeys.mouseButton'],
])

/** The binding as people read it. */
export function formatBinding(binding: HotkeyBinding | null | undefined, t: Translator['t']): string {
  if (!binding) return t('settings.hotkeys.unbound')
  return bindingTokens(binding)
    .map((token) => {
      const name = NAMES.get(token)
      if (name) return t(name, { number: token.at(-1) })
      return token === '-' ? '−' : token.charAt(0).toUpperCase() + token.slice(1)
    })
    .join('+')
}
