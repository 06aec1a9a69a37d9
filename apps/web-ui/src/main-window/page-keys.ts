import { isOnlyModifiers } from '@brondal/shared/hotkeys/binding.ts'
import { mouseEventMatches } from '@brondal/shared/hotkeys/capture.ts'
import { eventMatches } from '@brondal/shared/hotkeys/match.ts'
import { ACTION_IDS, type HotkeyAction } from '../hotkeys/actions.ts'
import { currentHotkeys } from '../hotkeys/stored.ts'
import { type IsPressed, isTalkKey, isToTalk, meantBy } from '../hotkeys/talk-key.ts'
import { typingNow } from '../keyboard/typing.ts'
import { writeWhileTalking } from '../keyboard/write-while-talking.ts'
import { useClientStore } from '../store/client-store.ts'
import { mayRun, runHotkeyAction } from './run-hotkey.ts'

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
  /** Ctrl, Alt and Shift are also pressed for other keys and clicks. Alone, they act when they are released. */
  let tapped: { code: string; action: HotkeyAction } | null = null

  function pressKey(event: KeyboardEvent) {
    const { code, repeat } = event
    if (!repeat) {
      const isUsed = use(
        (binding) => eventMatches(binding, event),
        (action) => {
          if (isOnlyModifiers(currentHotkeys()[action])) tapped = { code, action }
          else runHotkeyAction(action)
        },
      )
      if (isUsed) free.delete(code)
      else free.add(code)
    }
    if (!free.has(code) || beginsWithBlank(event)) event.preventDefault()
  }
  function releaseKey(event: KeyboardEvent) {
    if (!free.delete(event.code)) event.preventDefault()
    if (tapped?.code !== event.code) return
    runHotkeyAction(tapped.action)
    tapped = null
  }
  function forgetTapped(event: Event) {
    if (!(event as KeyboardEvent).repeat) tapped = null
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

  for (const press of ['keydown', 'mousedown', 'wheel', 'blur'])
    window.addEventListener(press, forgetTapped, { ...options, passive: true })
  writeWhileTalking(isTalkKey, closing.signal)
  window.addEventListener('keydown', pressKey, options)
  window.addEventListener('keyup', releaseKey, options)
  window.addEventListener('mousedown', pressButton, options)
  window.addEventListener('mouseup', releaseButton, options)
  window.addEventListener('auxclick', releaseButton, options)
  window.addEventListener('blur', () => free.clear(), { signal: closing.signal })
  return () => closing.abort()
}

/** People hold their talk key while a lost connection comes back. No message begins with it, but lines scroll by it. */
const beginsWithBlank = ({ key, target }: KeyboardEvent) =>
  key === ' ' &&
  useClientStore.getState().voiceState.pushToTalk &&
  (target as Element).matches('textarea') &&
  typingNow() === 'emptyMessage'

/** Answers whether a press belongs to a hotkey. */
function use(isPressed: IsPressed, run: (action: HotkeyAction) => unknown): boolean {
  if (isToTalk(isPressed)) return true
  // In full screen and in a dialog nobody means to switch anything with a letter.
  const isElsewhere = document.fullscreenElement ?? document.activeElement?.closest('dialog, [role="dialog"]')
  const isMeant = meantBy(isPressed, isElsewhere ? 'field' : typingNow())
  const hotkeys = currentHotkeys()
  const action = ACTION_IDS.find((id) => id !== 'ptt' && isMeant(hotkeys[id]) && mayRun(id))
  if (action) run(action)
  return action !== undefined
}
