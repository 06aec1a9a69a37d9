import type { HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'
import type { KeyChange } from './key-change.ts'

/** Whoever wants to know of the keys that people press in other programs. */
export type SystemKeyListener = {
  hear(change: KeyChange): void
  /** Nobody will hear any more when the keys are released that are held now. */
  letGo(): void
  /** There will be no more keys. */
  failed(): void
}

export type GlobalKeys = {
  /** Hears of the keys in these bindings alone. Without any, the system is left alone. */
  listenTo(bindings: readonly HotkeyBinding[]): void
  /** Those that are held, by numbers of the system's own: also such that nobody listens to, but not Ctrl, Alt or Shift. */
  keysDown(): Promise<number[]>
}
