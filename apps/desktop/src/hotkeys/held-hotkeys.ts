import type { HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'
import type { KeyChange } from './key-change.ts'

type Wanted = { id: string; binding: HotkeyBinding }
type Rules = {
  /** Worn keys bounce: they count as released only after so long. */
  releasedAfterMs: number
  isTyped(binding: HotkeyBinding): boolean
  tell(id: string, isHeld: boolean, binding: HotkeyBinding): void
}

/** Hotkeys of one kind, and which of them are held. */
export function createHotkeys(rules: Rules) {
  let hotkeys: ReturnType<typeof createHotkey>[] = []

  return {
    bindings: () => hotkeys.map(({ binding }) => binding),
    /** Takes the place of all before. One that stays as it is stays held. Answers whether anything has changed. */
    configure(wanted: Wanted[]): boolean {
      const before = hotkeys
      hotkeys = wanted.map(
        ({ id, binding }) =>
          before.find((known) => known.id === id && known.binding === binding) ??
          createHotkey({ id, binding }, rules),
      )
      const gone = before.filter((hotkey) => !hotkeys.includes(hotkey))
      for (const hotkey of gone) hotkey.letGo()
      return gone.length > 0 || hotkeys.length > before.length
    },
    /** Only those hear of it whose keys come from there. */
    hear(change: KeyChange, isTheirs: (binding: HotkeyBinding) => boolean): void {
      for (const hotkey of hotkeys) if (isTheirs(hotkey.binding)) hotkey.hear(change)
    },
    letGo(isTheirs: (binding: HotkeyBinding) => boolean): void {
      for (const hotkey of hotkeys) if (isTheirs(hotkey.binding)) hotkey.letGo()
    },
  }
}

function createHotkey({ id, binding }: Wanted, { releasedAfterMs, isTyped, tell }: Rules) {
  let heldBy: string | null = null
  let releasing: NodeJS.Timeout | undefined

  function letGo(): void {
    clearTimeout(releasing)
    if (heldBy === null) return
    heldBy = null
    tell(id, false, binding)
  }

  return {
    id,
    binding,
    letGo,
    hear({ key, isDown, matches }: KeyChange): void {
      if (heldBy === null) {
        if (!isDown || !matches(binding) || isTyped(binding)) return
        heldBy = key
        tell(id, true, binding)
      } else if (key === heldBy) {
        clearTimeout(releasing)
        if (isDown) return
        if (releasedAfterMs > 0) releasing = setTimeout(letGo, releasedAfterMs)
        else letGo()
      }
    },
  }
}
