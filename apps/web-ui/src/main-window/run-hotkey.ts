import type { HotkeyAction } from '../hotkeys/actions.ts'
import { isWritingNow } from '../keyboard/typing.ts'
import { choose } from '../menus/menu.ts'
import { setChannelCommander } from '../own-client/own-client.ts'
import { useClientStore } from '../store/client-store.ts'
import { findOwnClient } from '../store/walk-tree.ts'

/** People must be able to close their microphone, whatever they are doing. */
const ALWAYS: ReadonlySet<HotkeyAction> = new Set(['toggleMute', 'muteOn', 'muteOff', 'toggleDeafen'])

/**
 * Nobody leaves a server, or finds something in front of them, while they write, a dialog waits for an answer or another
 * window of ours has the keyboard.
 */
export function mayRun(action: HotkeyAction, isElsewhere = false): boolean {
  if (ALWAYS.has(action)) return true
  return !isElsewhere && !isWritingNow() && document.querySelector('dialog[open]') === null
}

/** Does what a hotkey is for. Those that are held do nothing by themselves. */
export function runHotkeyAction(action: HotkeyAction): void {
  const store = useClientStore.getState()
  const actions: Partial<Record<HotkeyAction, () => unknown>> = {
    disconnect: () => store.disconnect(),
    disconnectAll: store.disconnectAll,
    // Whoever speaks in another tab is heard, and presses it to be silent.
    toggleMute: () =>
      store.voiceState.micElsewhereActive ? store.setMuted(true, { isHeard: true }) : store.toggleMuted(),
    muteOn: () => store.setMuted(true, { isHeard: true }),
    muteOff: () => store.setMuted(false, { isHeard: true }),
    toggleDeafen: store.toggleDeafened,
    toggleAway: store.toggleAway,
    toggleRecording: store.toggleWavRecording,
    toggleChannelCommander() {
      if (store.connectionState !== 'connected') return
      const isCommander = findOwnClient(store.tree)?.flags?.includes('channel-commander')
      return setChannelCommander(!isCommander)
    },
  }
  choose(actions[action])
}
