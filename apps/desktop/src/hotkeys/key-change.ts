import type { HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'

/** A key or a mouse button has gone down or up, wherever we heard of it. */
export type KeyChange = {
  /** Names the key for as long as it is down, whatever it types by the time of its release. */
  key: string
  isDown: boolean
  /** Whether it is the one of a binding, with exactly its modifiers, or with others as well. */
  matches(binding: HotkeyBinding, withOthers?: boolean): boolean
}
