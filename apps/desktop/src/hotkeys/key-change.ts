import type { HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'

/** A key or a mouse button has gone down or up, wherever we heard of it. */
export type KeyChange = {
  /** Names the key for as long as it is down, whatever it types by the time of its release. */
  key: string
  isDown: boolean
  matches(binding: HotkeyBinding): boolean
}
