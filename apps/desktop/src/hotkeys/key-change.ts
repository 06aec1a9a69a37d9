import type { HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'

/** A key or a mouse button has gone down or up, wherever we heard of it. */
export type KeyChange = {
  /** The system tells of some keys in every program, and a window of all that are pressed in it. */
  from: 'system' | 'window'
  /** Names the key for as long as it is down, whatever it types by the time of its release. */
  key: string
  isDown: boolean
  /** The window needs it for what people do there, such as to write. */
  isNeeded: boolean
  /** It has gone up, and nothing else has gone down since it did. Only the system knows. */
  isAlone: boolean
  /** Whether it is the one of a binding, with exactly its modifiers, or with others as well. */
  matches(binding: HotkeyBinding, withOthers?: boolean): boolean
}
