import { type HotkeyBinding, normalizeBinding } from '@brondal/shared/hotkeys/binding.ts'
import { readSetting, writeSetting } from '../settings/settings.ts'
import { DEFAULT_HOTKEYS, type Hotkeys } from './actions.ts'

/** What people changed. */
export const loadHotkeys = (): Partial<Hotkeys> => readSetting('brondal.hotkeys')

export const currentHotkeys = (): Hotkeys => ({ ...DEFAULT_HOTKEYS, ...loadHotkeys() })

export function saveHotkeys(hotkeys: Partial<Hotkeys>): void {
  writeSetting('brondal.hotkeys', hotkeys)
}

/** The key that is held to choose several people in the channel tree. Empty when people do without. */
export function resolveTreeMultiSelectBinding(): HotkeyBinding {
  const binding = normalizeBinding(currentHotkeys().treeMultiSelect)
  // Earlier versions stored dead keys, which nobody can hold.
  return binding === 'dead' ? DEFAULT_HOTKEYS.treeMultiSelect : binding
}
