import { type HotkeyBinding, isMouseBinding } from '@brondal/shared/hotkeys/binding.ts'
import { isTyped, isUsedByFields } from '@brondal/shared/hotkeys/typing.ts'
import type { HotkeyActionBinding, PttConfig } from '@brondal/shared/records/voice.ts'
import { BrowserWindow } from '@brondal/shell/index.ts'
import type { AppVoice } from '../voice/service.ts'
import { sendToWindow } from '../windows/broadcast.ts'
import type { GlobalKeys } from './global-keys.ts'
import { createHotkeys } from './held-hotkeys.ts'
import type { KeyChange } from './key-change.ts'
import { typingNow } from './typing.ts'
import { followWindowKeys } from './window-keys.ts'

/** Worn keys bounce. A whisper must not reach the whole channel for that. */
const WHISPER_RELEASED_AFTER_MS = 150
const ACTION_RELEASED_AFTER_MS = 50

export type NativePptService = ReturnType<typeof createNativePptService>

/**
 * The keys and mouse buttons that people hold to talk or to whisper, and those that do something at once. On Windows
 * they work in every program, elsewhere in the main window.
 */
export function createNativePptService(
  voice: Pick<AppVoice, 'setPttHeld' | 'onWhisperAuxHold'>,
  openGlobalKeys = process.platform === 'win32' ? openWindowsKeys : null,
) {
  let main: BrowserWindow | null = null
  let globalKeys = openGlobalKeys?.(hear, fallBack) ?? null
  const isNeeded = (binding: HotkeyBinding) => isTyped(binding, typingNow())

  const talking = createHotkeys({
    releasedAfterMs: 0,
    isTyped: isNeeded,
    tell: (_, isHeld) => voice.setPttHeld(isHeld),
  })
  const whispering = createHotkeys({
    releasedAfterMs: globalKeys ? WHISPER_RELEASED_AFTER_MS : 0,
    isTyped: isNeeded,
    tell: (id, isHeld) => voice.onWhisperAuxHold(id, isHeld),
  })
  const acting = createHotkeys({
    releasedAfterMs: ACTION_RELEASED_AFTER_MS,
    isTyped: isNeeded,
    tell(action, isHeld, binding) {
      // A page handles the keys of its own window.
      const isOurs = isMouseBinding(binding) || !BrowserWindow.getFocusedWindow()
      if (isHeld && isOurs) sendToWindow(main, 'voice.hotkeyPressed', { action })
    },
  })
  const kinds = [talking, whispering, acting]

  function hear(change: KeyChange): void {
    for (const kind of kinds) kind.hear(change)
  }
  function letGo(): void {
    for (const kind of kinds) kind.letGo()
  }
  async function listen(): Promise<void> {
    const keys = await globalKeys
    keys?.listenTo(kinds.flatMap((kind) => kind.bindings()))
  }
  /** The main window's own keys are left. */
  function fallBack(): void {
    globalKeys = null
    acting.configure([])
    letGo()
  }
  globalKeys?.catch((error) => {
    console.error('[ppt] no keys of other programs:', error)
    fallBack()
  })

  return {
    followMainWindow(window: BrowserWindow): void {
      main = window
      followWindowKeys(
        window,
        (change) => globalKeys || hear(change),
        () => globalKeys || letGo(),
      )
    },

    configure({ enabled, binding }: PttConfig): void {
      talking.configure(enabled && binding.trim() ? [{ id: 'ptt', binding }] : [])
      void listen()
    },
    configureAuxiliaryHolds(holds: { id: string; binding: HotkeyBinding }[]): void {
      whispering.configure(holds)
      void listen()
    },
    /** Those on keys that write do nothing: other programs are for writing, too. */
    configureActions(actions: HotkeyActionBinding[]): void {
      if (!globalKeys) return
      acting.configure(actions.filter(({ id, binding }) => id.trim() && !isUsedByFields(binding)))
      void listen()
    },

    /** Whether people can talk and whisper from within other programs. */
    isBackgroundCapable: () => !!globalKeys && talking.bindings().length + whispering.bindings().length > 0,
    isGlobalCapable: () => !!globalKeys,
  }
}

async function openWindowsKeys(hear: (change: KeyChange) => void, failed: () => void): Promise<GlobalKeys> {
  const { createGlobalKeys } = await import('./global-keys.ts')
  return createGlobalKeys(hear, failed)
}
