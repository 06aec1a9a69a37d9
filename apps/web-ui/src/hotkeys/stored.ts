import { type HotkeyBinding, normalizeBinding } from '@brondal/shared/hotkeys/binding.ts'
import { readStoredJson, writeStored } from '../storage/stored.ts'

const HOTKEYS_KEY = 'brondal.hotkeys'
export const HOTKEYS_CHANGED_EVENT = 'brondal-hotkeys-changed'
/** Only 'false' keeps the hotkeys to the application's own windows. */
export const HOTKEYS_GLOBAL_STORAGE_KEY = 'brondal.settings.hotkeys.global'

/** What a key can do, in the order of the settings. An empty binding is none. */
export const DEFAULT_HOTKEYS = {
  disconnect: 'ctrl+d',
  disconnectAll: 'ctrl+shift+d',
  toggleMute: 'm',
  muteOn: '',
  muteOff: '',
  toggleDeafen: 'k',
  toggleAway: 'a',
  toggleRecording: '',
  toggleChannelCommander: '',
  ptt: 'space',
  treeMultiSelect: 'alt',
} satisfies Record<string, HotkeyBinding>

export type HotkeyAction = keyof typeof DEFAULT_HOTKEYS
export type Hotkeys = Record<HotkeyAction, HotkeyBinding>

/** These work in the application's own windows only. */
export const LOCAL_ONLY_ACTIONS: ReadonlySet<string> = new Set<HotkeyAction>(['ptt', 'treeMultiSelect'])

/** What people changed. */
export const loadHotkeys = (): Partial<Hotkeys> => Object(readStoredJson(HOTKEYS_KEY))

export const currentHotkeys = (): Hotkeys => ({ ...DEFAULT_HOTKEYS, ...loadHotkeys() })

export function saveHotkeys(hotkeys: Partial<Hotkeys>): void {
  writeStored(HOTKEYS_KEY, JSON.stringify(hotkeys))
  window.dispatchEvent(new Event(HOTKEYS_CHANGED_EVENT))
}

/** The key that is held to choose several people in the channel tree. Empty when people do without. */
export function resolveTreeMultiSelectBinding(): HotkeyBinding {
  const binding = normalizeBinding(String(currentHotkeys().treeMultiSelect))
  // Earlier versions stored dead keys, which nobody can hold.
  return binding === 'dead' ? DEFAULT_HOTKEYS.treeMultiSelect : binding
}
