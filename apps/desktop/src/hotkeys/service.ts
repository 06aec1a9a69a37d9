import { type HotkeyBinding, isMouseBinding, isOnlyModifiers } from '@brondal/shared/hotkeys/binding.ts'
import type { HotkeyActionBinding, KeyReach, PttConfig } from '@brondal/shared/hotkeys/records.ts'
import { isUsedByFields } from '@brondal/shared/hotkeys/typing.ts'
import { BrowserWindow } from '@brondal/shell/index.ts'
import { keptForApplication } from '../application/kept.ts'
import type { AppServices } from '../session/subject.ts'
import { voiceOf } from '../voice/app-voice.ts'
import type { AppVoice } from '../voice/service.ts'
import { sendToWindow } from '../windows/broadcast.ts'
import { amongModifiers } from './among-modifiers.ts'
import { isCapturing } from './capturing.ts'
import { createHotkeys } from './held-hotkeys.ts'
import type { KeyChange } from './key-change.ts'
import { findSystemKeys } from './system-keys.ts'
import { followWindowKeys } from './window-keys.ts'

/** Worn keys bounce. A whisper must not reach the whole channel for that. */
const WHISPER_RELEASED_AFTER_MS = 150
const ACTION_RELEASED_AFTER_MS = 50
/** Also on a busy machine. */
const BLUR_IS_TOLD_WITHIN_MS = 1000
/** Until then, nobody knows whether people have gone to another program or to a window of ours that still opens. */
const WINDOW_OPENS_WITHIN_MS = 2000

type Hotkeys = { id: string; binding: HotkeyBinding }[]

/** They begin with the first hotkey that a page tells of. */
export const hotkeysOf = keptForApplication((application: AppServices) => {
  const service = createNativePptService(voiceOf(application))
  application.windows.followMain(service.followMainWindow)
  return service
})

/**
 * The keys and mouse buttons that people hold to talk or to whisper, and those that do something at once. Where the
 * system tells of a key, it works in every program, and otherwise in the main window and its parts.
 */
export function createNativePptService(
  voice: Pick<AppVoice, 'setPttHeld' | 'onWhisperAuxHold' | 'closeMicrophone' | 'keepFromChannel'>,
  system = findSystemKeys(),
) {
  let main: BrowserWindow | null = null
  /** Their pages handle the keys that do something at once. */
  const withHotkeys = new WeakSet<BrowserWindow>()
  /** Windows of their own in which the main one draws. No page handles their keys. */
  const popouts = new WeakSet<BrowserWindow>()
  const isGlobal = (binding: HotkeyBinding) => system?.hears(binding) ?? false
  /** Of a key that writes, only the window knows in which it is pressed whether it does. */
  function isMeant({ from, isNeeded }: KeyChange, binding: HotkeyBinding): boolean {
    const isInWindow = isUsedByFields(binding) && BrowserWindow.getFocusedWindow() !== null
    const source = isGlobal(binding) && !isInWindow ? 'system' : 'window'
    return from === source && !isNeeded && !isCapturing()
  }

  const isStillDown = async (press: KeyChange, binding: HotkeyBinding) =>
    (await globalKeys)?.isDown(press, binding) ?? true

  const talking = createHotkeys({
    releasedAfterMs: 0,
    isMeant,
    isStillDown,
    tell: (_, isHeld) => voice.setPttHeld(isHeld),
  })
  const whispering = createHotkeys({
    releasedAfterMs: system ? WHISPER_RELEASED_AFTER_MS : 0,
    isMeant,
    isStillDown,
    tell: (id, isHeld) => voice.onWhisperAuxHold(id, isHeld),
    // An open microphone would go on to the whole channel.
    lost: () => voice.closeMicrophone(),
  })
  const acting = createHotkeys({
    releasedAfterMs: ACTION_RELEASED_AFTER_MS,
    isMeant,
    isStillDown,
    tell(action, isHeld, binding, isAlone) {
      // Ctrl, Alt and Shift are also pressed for other keys.
      const acts = isOnlyModifiers(binding) ? isAlone : isHeld
      if (!acts || act(action, binding)) return
      if (isHeld) leftToPage = { action, binding, at: performance.now() }
    },
  })
  /** Answers false where the page in front handles the key itself. */
  function act(action: string, binding: HotkeyBinding): boolean {
    const focused = BrowserWindow.getFocusedWindow()
    const isHandled = focused !== null && withHotkeys.has(focused)
    if (isHandled && !isMouseBinding(binding)) return false
    const isElsewhere = focused !== null && !isHandled && !popouts.has(focused)
    sendToWindow(main, 'voice.hotkeyPressed', { action, isElsewhere })
    return true
  }
  /** The last press that the page in front has to handle, until that tells of it. */
  let leftToPage: { action: string; binding: HotkeyBinding; at: number } | undefined
  /** Pages tell of their keys before that. One that this page has not heard went to a window that was just opening. */
  function actAfterBlur(): void {
    if (!leftToPage || performance.now() - leftToPage.at > BLUR_IS_TOLD_WITHIN_MS) return
    if (act(leftToPage.action, leftToPage.binding)) leftToPage = undefined
  }
  /**
   * Whoever presses the key of a whisper has a secret to tell, also where that key only writes, or while a busy window has
   * yet to say what it is pressed for. Until it is up, the channel hears nothing. A key that whispers in our windows
   * alone is pressed for something else once people have been in other programs for a moment.
   */
  const guarding = createHotkeys({
    releasedAfterMs: 0,
    isMeant: ({ from }, binding) =>
      from === 'window' || isGlobal(binding) || BrowserWindow.unfocusedForMs() < WINDOW_OPENS_WITHIN_MS,
    isStillDown,
    tell: () => voice.keepFromChannel(guarding.isHeld()),
  })
  const kinds = [talking, guarding, whispering, acting]
  /** Of all actions, also of those that the page alone hears. */
  let actionBindings: HotkeyBinding[] = []

  function hear(change: KeyChange): void {
    const held = [...talking.bindings(), ...whispering.bindings()]
    const meant = amongModifiers(change, held, [...held, ...actionBindings])
    for (const kind of [talking, guarding, whispering]) kind.hear(meant)
    acting.hear(change)
    if (change.from === 'window' && leftToPage && change.matches(leftToPage.binding)) leftToPage = undefined
  }
  /** Nobody knows any more whether the keys are down. */
  function letGo(): void {
    for (const kind of kinds) kind.letGo()
  }
  /** The main window's own keys are left. */
  function fallBack(): void {
    letGo()
    acting.configure([])
    system = null
  }
  const globalKeys = system
    ?.open({
      hear,
      letGo,
      failed: fallBack,
    })
    .catch((error) => {
      console.error('[ppt] no keys of other programs:', error)
      fallBack()
    })
  async function listen(): Promise<void> {
    const keys = await globalKeys
    const global = kinds.flatMap((kind) => kind.bindings()).filter(isGlobal)
    keys?.listenTo([...new Set([...global, ...guarding.bindings()])])
  }
  /** Pages tell their hotkeys again and again. The log has what is new, and whether any of it works in other programs. */
  async function configure(kind: typeof talking, hotkeys: Hotkeys, description: string): Promise<void> {
    const isNew = kind.configure(hotkeys)
    await listen()
    const isHeardElsewhere = hotkeys.some(({ binding }) => isGlobal(binding))
    if (isNew) console.info(`[ppt] ${description} global=${isHeardElsewhere ? 'yes' : 'no'}`)
  }

  function followKeys(window: BrowserWindow): void {
    followWindowKeys(window, hear, () => system || letGo())
    window.on('blur', actAfterBlur)
  }
  function followWindow(window: BrowserWindow): void {
    if (withHotkeys.has(window)) return
    withHotkeys.add(window)
    followKeys(window)
  }

  return {
    followWindow,
    followMainWindow(window: BrowserWindow): void {
      main = window
      followWindow(window)
      window.webContents.on('did-create-window', (popout) => {
        popouts.add(popout)
        followKeys(popout)
      })
    },

    configure({ enabled, binding }: PttConfig): void {
      const hotkeys = enabled && binding.trim() ? [{ id: 'ptt', binding }] : []
      void configure(talking, hotkeys, `LL-hook configure binding="${binding.trim()}"`)
    },
    configureAuxiliaryHolds(holds: Hotkeys): void {
      guarding.configure(holds)
      // The whisper that begins last counts. Of two lists with one key, that is the first, which had it before.
      void configure(whispering, holds.toReversed(), `aux holds=${holds.length}`)
    },
    /** Those on keys that write do nothing: other programs are for writing, too. */
    configureActions(actions: HotkeyActionBinding[]): void {
      const isUseful = ({ id, binding }: HotkeyActionBinding) =>
        id.trim() && isGlobal(binding) && !isUsedByFields(binding)
      actionBindings = actions.map(({ binding }) => binding)
      const hotkeys = actions.filter(isUseful)
      void configure(acting, hotkeys, `actions=${hotkeys.length}`)
    },

    /** Where people can talk, whisper and act by keys. */
    async reach(): Promise<KeyReach> {
      await globalKeys
      return system?.reach ?? 'mainWindow'
    },
    /** Whether people can talk or whisper from within other programs. */
    isBackgroundCapable: () => [...talking.bindings(), ...whispering.bindings()].some(isGlobal),
  }
}
