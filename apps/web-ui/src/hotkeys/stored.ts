import { type HotkeyBinding, isMouseBinding, normalizeBinding } from '@brondal/shared/hotkeys/binding.ts'
import type { HotkeyActionBinding } from '@brondal/shared/hotkeys/records.ts'
import { readSetting, writeSetting } from '../settings/settings.ts'
import { ACTION_IDS, DEFAULT_HOTKEYS, HELD_ACTIONS, type HotkeyAction, type Hotkeys } from './actions.ts'

/** What people changed. */
const loadHotkeys = (): Partial<Hotkeys> => readSetting('brondal.hotkeys')

export const currentHotkeys = (stored = loadHotkeys()): Hotkeys => ({ ...DEFAULT_HOTKEYS, ...stored })

export function saveHotkeys(hotkeys: Partial<Hotkeys>): void {
  writeSetting('brondal.hotkeys', hotkeys)
}

/** These keys are pressed to have none. */
const isClearingKey = (captured: HotkeyBinding): boolean => ['delete', 'backspace'].includes(captured)

/** Keeps what people have just pressed for an action. Delete clears it. */
export function bindHotkey(action: HotkeyAction, captured: HotkeyBinding): void {
  // No mouse button is held to choose in the tree.
  if (action === 'treeMultiSelect' && isMouseBinding(captured)) return
  // People cannot do without a key to talk.
  const cleared = action === 'ptt' ? DEFAULT_HOTKEYS.ptt : ''
  saveHotkeys({ ...loadHotkeys(), [action]: isClearingKey(captured) ? cleared : captured })
}

/** The key that is held to choose several people in the channel tree. Empty when people do without. */
export function resolveTreeMultiSelectBinding(): HotkeyBinding {
  const binding = normalizeBinding(currentHotkeys().treeMultiSelect)
  // Earlier versions stored dead keys, which nobody can hold.
  return binding === 'dead' ? DEFAULT_HOTKEYS.treeMultiSelect : binding
}

/** The key that is held to talk. People can choose another one, but not do without. */
export function resolvePttBinding(stored = loadHotkeys()): HotkeyBinding {
  return normalizeBinding(currentHotkeys(stored).ptt) || DEFAULT_HOTKEYS.ptt
}

/** What keys can do while another program has the focus, unless people want none of that. */
export function globalHotkeyActions(
  stored = loadHotkeys(),
  isOn = readSetting('brondal.settings.hotkeys.global'),
): HotkeyActionBinding[] {
  if (!isOn) return []
  const hotkeys = currentHotkeys(stored)
  return ACTION_IDS.filter((id) => !HELD_ACTIONS.has(id))
    .map((id) => ({ id, binding: normalizeBinding(hotkeys[id]) }))
    .filter(({ binding }) => binding !== '' && binding !== 'dead')
}
