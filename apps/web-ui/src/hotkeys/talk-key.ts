import type { HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'
import { eventMatches } from '@brondal/shared/hotkeys/match.ts'
import { isTyped } from '@brondal/shared/hotkeys/typing.ts'
import { followTyping, goOnWriting, isLetter, typingNow } from '../keyboard/typing.ts'
import { readSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { resolvePttBinding } from './stored.ts'

export type IsPressed = (binding: HotkeyBinding) => boolean

export const isTalkKey = (event: KeyboardEvent) =>
  isToTalk((binding) => eventMatches(binding, event), event.view?.document)

/** Whether a press begins to talk or to whisper. */
export function isToTalk(isPressed: IsPressed, page?: Document): boolean {
  const { connectionState, away, voiceState } = useClientStore.getState()
  if (connectionState !== 'connected' || away !== false) return false
  const whispers = readSetting('brondal.whisperLists').map(({ hotkey }) => hotkey)
  const bindings = voiceState.pushToTalk ? [resolvePttBinding(), ...whispers] : whispers
  return bindings.some(meantBy(isPressed, typingNow(page)))
}

/** People may need the keys of a hotkey for what they are doing. */
export function meantBy(isPressed: IsPressed, typing = typingNow()): IsPressed {
  return (binding) => isPressed(binding) && !isTyped(binding, typing)
}

/** For a window in which this page draws: whoever talks there presses no button. */
export function followPopoutKeys(view: Window): void {
  followTyping(view)
  function keep(event: KeyboardEvent) {
    if (isTalkKey(event)) event.preventDefault()
    // No other letter does anything there: people write beside the field.
    else if (event.type === 'keydown' && isLetter(event)) goOnWriting()
  }
  for (const type of ['keydown', 'keyup'] as const) view.addEventListener(type, keep, true)
}
