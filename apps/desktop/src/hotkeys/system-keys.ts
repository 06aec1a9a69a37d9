import type { HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'
import type { KeyReach } from '@brondal/shared/hotkeys/records.ts'
import { isUsedByPrograms } from '@brondal/shared/hotkeys/typing.ts'
import { app } from '@brondal/shell/index.ts'
import type { GlobalKeys, SystemKeyListener } from './key-listener.ts'

/** The keys that people press in whatever program, as far as the system tells of them. */
export type SystemKeys = {
  reach: KeyReach
  /** The other hotkeys work in the main window only. */
  hears(binding: HotkeyBinding): boolean
  open(listener: SystemKeyListener): Promise<GlobalKeys>
}

/** Null where the system tells of no keys. */
export function findSystemKeys(): SystemKeys | null {
  const { DISPLAY, WAYLAND_DISPLAY } = process.env
  if (process.platform === 'win32') {
    return {
      reach: 'everywhere',
      hears: () => true,
      open: async (listener) => (await import('./global-keys.ts')).createGlobalKeys(listener),
    }
  }
  if (process.platform !== 'linux' || !DISPLAY || app.commandLine.hasSwitch('headless')) return null
  return {
    reach: WAYLAND_DISPLAY ? 'wayland' : 'x11',
    // Nobody shall be heard, or listened to, because they write somewhere else.
    hears: (binding) => !isUsedByPrograms(binding),
    open: async (listener) => (await import('./x-keys.ts')).createXKeys(listener),
  }
}
