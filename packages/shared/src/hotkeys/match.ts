import {
  bindingTokens,
  type HotkeyBinding,
  MODIFIER_KEYS,
  normalizeBindingKey,
  SIDE_MODIFIER_KEYS,
} from './binding.ts'
import { eventKeyTokens, type KeyPress } from './capture.ts'
import { countsByPlace } from './latin-key.ts'

/** A pressed key, and the modifiers that are held with it. */
export type PressedKey = {
  isKey(token: string): boolean
  ctrl: boolean
  alt: boolean
  shift: boolean
}

/** Whether a pressed key is the one of a binding, with exactly its modifiers, or with others as well. */
export function bindingMatches(binding: HotkeyBinding, pressed: PressedKey, withOthers = false): boolean {
  const tokens = bindingTokens(binding)
  // Whoever speaks with the right Ctrl key may hold others as well.
  if (tokens.length === 1 && SIDE_MODIFIER_KEYS.has(tokens[0]!)) return pressed.isKey(tokens[0]!)
  const hasModifiers = (['ctrl', 'alt', 'shift'] as const).every((modifier) =>
    tokens.includes(modifier) ? pressed[modifier] : withOthers || !pressed[modifier],
  )
  // Two modifiers together come in any order.
  const keys = tokens.every((token) => MODIFIER_KEYS.has(token)) ? tokens : tokens.slice(-1)
  return hasModifiers && keys.some(pressed.isKey)
}

/** The same for a key event. */
export function eventMatches(binding: HotkeyBinding, event: KeyPress, withOthers = false): boolean {
  const names = [event.key, countsByPlace(event) ? event.code : event.key].map(normalizeBindingKey)
  const pressed = {
    isKey: (token: string) => names.includes(token) || eventKeyTokens(event).has(token),
    ctrl: event.ctrlKey || event.metaKey,
    alt: event.altKey,
    shift: event.shiftKey,
  }
  return bindingMatches(binding, pressed, withOthers)
}
