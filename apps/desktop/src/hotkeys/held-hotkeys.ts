import type { HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'
import type { KeyChange } from './key-change.ts'

type Wanted = { id: string; binding: HotkeyBinding }
type Rules = {
  /** Worn keys bounce: they count as released only after so long. */
  releasedAfterMs: number
  isMeant(press: KeyChange, binding: HotkeyBinding): boolean
  /** `isAlone`: it was pressed and released, and nothing else meanwhile. */
  tell(id: string, isHeld: boolean, binding: HotkeyBinding, isAlone: boolean): void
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
    hear(change: KeyChange): void {
      for (const hotkey of hotkeys) hotkey.hear(change)
    },
    /** Those whose keys come from there. */
    letGo(from: KeyChange['from']): void {
      for (const hotkey of hotkeys) if (hotkey.isHeldFrom(from)) hotkey.letGo()
    },
  }
}

function createHotkey({ id, binding }: Wanted, { releasedAfterMs, isMeant, tell }: Rules) {
  let heldBy: KeyChange | null = null
  let releasing: NodeJS.Timeout | undefined

  function letGo(isAlone = false): void {
    clearTimeout(releasing)
    if (heldBy === null) return
    heldBy = null
    tell(id, false, binding, isAlone)
  }

  return {
    id,
    binding,
    letGo,
    isHeldFrom: (from: KeyChange['from']) => heldBy?.from === from,
    hear(change: KeyChange): void {
      const { from, key, isDown, isAlone } = change
      if (heldBy === null) {
        if (!isDown || !change.matches(binding) || !isMeant(change, binding)) return
        heldBy = change
        tell(id, true, binding, false)
      } else if (key === heldBy.key && from === heldBy.from) {
        clearTimeout(releasing)
        if (isDown) return
        if (releasedAfterMs > 0) releasing = setTimeout(letGo, releasedAfterMs, isAlone)
        else letGo(isAlone)
      }
    },
  }
}
