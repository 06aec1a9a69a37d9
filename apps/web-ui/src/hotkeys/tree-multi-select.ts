import {
  bindingModifiers,
  bindingNonModifierKeys,
  bindingSideModifiers,
} from '@brondal/shared/hotkeys/binding.ts'
import { eventKeyTokens, sideModifierFromCode } from '@brondal/shared/hotkeys/capture.ts'
import { resolveTreeMultiSelectBinding } from './stored.ts'

type Modifiers = { ctrlKey: boolean; altKey: boolean; shiftKey: boolean; metaKey: boolean }

const NO_MODIFIERS: Modifiers = { ctrlKey: false, altKey: false, shiftKey: false, metaKey: false }
const SIDES = ['left', 'right']

/** The tokens of each key that is down, by its place on the keyboard: what it types may change until it is released. */
const keysDown = new Map<string, ReadonlySet<string>>()
let isTracking = false

/** Notes which keys are down. It has to run before the first one that matters. */
export function installHotkeyKeyTracker(): void {
  if (isTracking) return
  isTracking = true
  window.addEventListener(
    'keydown',
    (event) => {
      const side = sideModifierFromCode(event.code)
      keysDown.set(event.code, side ? new Set([side]) : eventKeyTokens(event))
    },
    { capture: true },
  )
  window.addEventListener('keyup', ({ code }) => keysDown.delete(code), { capture: true })
  // Only the next window hears of the release.
  window.addEventListener('blur', () => keysDown.clear())
  // None does after an Alt+Tab that has ended in the same one.
  window.addEventListener('pointerdown', forgetReleased, { capture: true })
}

function forgetReleased(event: PointerEvent): void {
  // On many keyboards, the right Alt key is AltGr.
  const held = ['Control', 'Shift', 'Alt', 'AltGraph'].filter((name) => event.getModifierState(name)).join()
  for (const code of keysDown.keys())
    if (sideModifierFromCode(code) && !held.includes(code.replace(/Left|Right/, ''))) keysDown.delete(code)
}

/** Whether the key is held that selects several people in the channel tree. */
export function eventHasTreeMultiSelectModifier(event: Modifiers = NO_MODIFIERS): boolean {
  installHotkeyKeyTracker()
  const binding = resolveTreeMultiSelectBinding()
  const keys = bindingNonModifierKeys(binding)
  const wanted = bindingModifiers(binding)
  const reported = { ctrl: event.ctrlKey || event.metaKey, alt: event.altKey, shift: event.shiftKey }

  const hasModifiers = (['ctrl', 'alt', 'shift'] as const).every((modifier) => {
    const isHeld = reported[modifier] || SIDES.some((side) => isDown(modifier + side))
    // Modifiers count only alone, but another key counts whatever is held with it.
    return wanted[modifier] ? isHeld : !isHeld || keys.length > 0
  })
  const hasSides = bindingSideModifiers(binding).every((side) => isDown(side) || !isDown(otherSide(side)))
  return binding !== '' && hasModifiers && hasSides && keys.every(isDown)
}

const isDown = (token: string) => [...keysDown.values()].some((tokens) => tokens.has(token))

const otherSide = (modifier: string) =>
  modifier.endsWith('left') ? modifier.replace('left', 'right') : modifier.replace('right', 'left')
