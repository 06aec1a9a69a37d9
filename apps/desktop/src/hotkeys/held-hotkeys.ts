import type { HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'
import type { KeyChange } from './key-change.ts'

const LOOKS_EVERY_MS = 50

type Wanted = { id: string; binding: HotkeyBinding }
type Rules = {
  /** Worn keys bounce: they count as released only after so long. */
  releasedAfterMs: number
  isMeant(press: KeyChange, binding: HotkeyBinding): boolean
  /** As far as anybody can know without hearing of its release. */
  isStillDown(press: KeyChange, binding: HotkeyBinding): Promise<boolean>
  /** `isAlone`: it was pressed and released, and nothing else meanwhile. */
  tell(id: string, isHeld: boolean, binding: HotkeyBinding, isAlone: boolean): void
  /** One is let go whose key may still be down. */
  lost?(): void
}

/** Hotkeys of one kind, and which of them are held. */
export function createHotkeys(rules: Rules) {
  let hotkeys: ReturnType<typeof createHotkey>[] = []

  function letGo(gone = hotkeys): void {
    if (gone.some((hotkey) => hotkey.isHeld())) rules.lost?.()
    for (const hotkey of gone) hotkey.letGo()
  }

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
      letGo(gone)
      return gone.length > 0 || hotkeys.length > before.length
    },
    hear(change: KeyChange): void {
      for (const hotkey of hotkeys) hotkey.hear(change)
    },
    isHeld: () => hotkeys.some((hotkey) => hotkey.isHeld()),
    letGo: () => letGo(),
  }
}

function createHotkey({ id, binding }: Wanted, { releasedAfterMs, isMeant, isStillDown, tell }: Rules) {
  let heldBy: KeyChange | null = null
  let releasing: NodeJS.Timeout | undefined

  function letGo(isAlone = false): void {
    clearTimeout(releasing)
    if (heldBy === null) return
    heldBy = null
    tell(id, false, binding, isAlone)
  }

  /** Windows miss a release while people drag something, choose from a list or are in another program. */
  async function letGoOnceUp(press: KeyChange): Promise<void> {
    // Worn keys bounce: one look is not enough.
    for (let upForMs = 0; upForMs < releasedAfterMs + 2 * LOOKS_EVERY_MS; ) {
      await new Promise((resolve) => void setTimeout(resolve, LOOKS_EVERY_MS).unref())
      if (heldBy !== press) return
      upForMs = (await isStillDown(press, binding)) ? 0 : upForMs + LOOKS_EVERY_MS
    }
    if (heldBy === press) letGo()
  }

  return {
    id,
    binding,
    letGo,
    isHeld: () => heldBy !== null,
    hear(change: KeyChange): void {
      const { from, key, isDown, isAlone } = change
      if (heldBy === null) {
        if (!isDown || !change.matches(binding) || !isMeant(change, binding)) return
        heldBy = change
        tell(id, true, binding, false)
        if (from === 'window') void letGoOnceUp(change)
      } else if (key === heldBy.key && from === heldBy.from) {
        clearTimeout(releasing)
        if (isDown) return
        if (releasedAfterMs > 0) releasing = setTimeout(letGo, releasedAfterMs, isAlone)
        else letGo(isAlone)
      }
    },
  }
}
