import type { HotkeyAction } from '../hotkeys/actions.ts'
import { choose } from '../menus/menu.ts'
import { setChannelCommander } from '../own-client/own-client.ts'
import { useClientStore } from '../store/client-store.ts'
import { findOwnClient } from '../store/walk-tree.ts'

/** Does what a hotkey is for. Those that are held do nothing by themselves. */
export function runHotkeyAction(action: HotkeyAction): void {
  const store = useClientStore.getState()
  const actions: Partial<Record<HotkeyAction, () => unknown>> = {
    disconnect: () => store.disconnect(),
    disconnectAll: store.disconnectAll,
    toggleMute: store.toggleMuted,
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
