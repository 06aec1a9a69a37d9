import type { HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'
import type { Stored } from '../settings/kinds.ts'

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
export const ACTION_IDS = Object.keys(DEFAULT_HOTKEYS) as HotkeyAction[]
export type Hotkeys = Record<HotkeyAction, HotkeyBinding>

/** These last while their key is held. The others do something at once. */
export const HELD_ACTIONS: ReadonlySet<string> = new Set<HotkeyAction>(['ptt', 'treeMultiSelect'])

/** What people changed. */
export function readHotkeys(stored: Stored): Partial<Hotkeys> {
  return Object.fromEntries(Object.entries(stored).filter(([, binding]) => typeof binding === 'string'))
}
