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
  /** Whether the key is still down that a window has told of. Nobody has to listen to it. */
  isDown(press: KeyChange, binding: HotkeyBinding): Promise<boolean>
}
