import type { HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'
import { mouseEventMatches } from '@brondal/shared/hotkeys/capture.ts'
import { eventMatches } from '@brondal/shared/hotkeys/match.ts'
import { isTyped } from '@brondal/shared/hotkeys/typing.ts'
import { ACTION_IDS, type HotkeyAction } from '../hotkeys/actions.ts'
import { currentHotkeys, resolvePttBinding } from '../hotkeys/stored.ts'
import { typingNow } from '../hotkeys/typing.ts'
import { readSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { mayRun, runHotkeyAction } from './run-hotkey.ts'
import { writeWhileTalking } from './write-while-talking.ts'

/**
 * The hotkeys in a window. The main process hears of those that are held to talk or whisper, and of the mouse
 * buttons that `isReported` names: here they only do nothing else, such as scroll or write.
 */
export function followPageKeys(isReported: (action: HotkeyAction) => boolean): () => void {
  const closing = new AbortController()
  const options = { capture: true, signal: closing.signal }
  /** Those that have gone down here and are no hotkeys. Others do nothing, however long they are held. */
  const free = new Set<string>()
  let button: number | null = null

  function pressKey(event: KeyboardEvent) {
    const { code, repeat } = event
    if (!repeat) {
      const isUsed = use((binding) => eventMatches(binding, event), runHotkeyAction)
      if (isUsed) free.delete(code)
      else free.add(code)
    }
    if (!free.has(code)) event.preventDefault()
  }
  function releaseKey(event: KeyboardEvent) {
    if (!free.delete(event.code)) event.preventDefault()
  }
  function pressButton(event: MouseEvent) {
    const isUsed = use(
      (binding) => mouseEventMatches(binding, event),
      (action) => isReported(action) || runHotkeyAction(action),
    )
    button = isUsed ? event.button : null
    if (isUsed) event.preventDefault()
  }
  /** The middle button also closes tabs and pastes. */
  function releaseButton(event: MouseEvent) {
    if (event.button !== button) return
    event.preventDefault()
    event.stopPropagation()
  }

  writeWhileTalking(isTalkKey, closing.signal)
  window.addEventListener('keydown', pressKey, options)
  window.addEventListener('keyup', releaseKey, options)
  window.addEventListener('mousedown', pressButton, options)
  window.addEventListener('mouseup', releaseButton, options)
  window.addEventListener('auxclick', releaseButton, options)
  window.addEventListener('blur', () => free.clear(), { signal: closing.signal })
  return () => closing.abort()
}

export const isTalkKey = (event: KeyboardEvent) => isToTalk((binding) => eventMatches(binding, event))

type IsPressed = (binding: HotkeyBinding) => boolean

/** Answers whether a press belongs to a hotkey. */
function use(isPressed: IsPressed, run: (action: HotkeyAction) => unknown): boolean {
  if (isToTalk(isPressed)) return true
  // In full screen nobody sees what a letter switches.
  const isMeant = meantBy(isPressed, document.fullscreenElement ? 'field' : typingNow())
  const hotkeys = currentHotkeys()
  const action = ACTION_IDS.find((id) => id !== 'ptt' && isMeant(hotkeys[id]) && mayRun(id))
  if (action) run(action)
  return action !== undefined
}

/** Whether a press begins to talk or to whisper. */
function isToTalk(isPressed: IsPressed): boolean {
  const { connectionState, away, voiceState } = useClientStore.getState()
  if (connectionState !== 'connected' || away !== false) return false
  const whispers = readSetting('brondal.whisperLists').map(({ hotkey }) => hotkey)
  const bindings = voiceState.pushToTalk ? [resolvePttBinding(), ...whispers] : whispers
  return bindings.some(meantBy(isPressed))
}

/** People may need the keys of a hotkey for what they are doing. */
function meantBy(isPressed: IsPressed, typing = typingNow()): IsPressed {
  return (binding) => isPressed(binding) && !isTyped(binding, typing)
}
