/*
 * Turns events from the main process into sounds, and keeps the chosen pack in step when it
 * changes there. Each connection's last state is remembered, since a cue depends on the step from
 * one state to the next.
 */
import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import type { EventHandlers, GetClientState } from '../store/subject.ts'
import { rememberChoice } from './chosen-pack.ts'
import { playSound } from './play-sound.ts'

/** Plays what the shown server tells, and whether it was reached. */
export function createCues(get: GetClientState): EventHandlers {
  const states = new Map<string, ConnectionState>()
  const isShown = (connectionId: string | undefined) => {
    const { activeConnectionId } = get()
    // Without a connection id, or while no tab is active, the sound is played.
    return !connectionId || !activeConnectionId || connectionId === activeConnectionId
  }

  return {
    'connection.soundTriggered': ({ key, connectionId }) => {
      if (isShown(connectionId)) playSound(key)
    },
    'connection.stateChanged': ({ connectionId, state }) => {
      const cue = connectionCue(states.get(connectionId), state)
      // Remembered for hidden tabs too, or their next step would be judged by an old state.
      states.set(connectionId, state)
      if (cue && isShown(connectionId)) playSound(cue)
    },
    'connection.tabsChanged': ({ connections }) => {
      for (const id of states.keys()) if (!connections.some((tab) => tab.id === id)) states.delete(id)
    },

    'soundPacks.activeChanged': ({ id }) => {
      // Only stores the choice. setSelectedSoundPackId would send it back to the main process.
      rememberChoice(id, Date.now())
      get().refreshImportedSoundPacks()
    },
  }
}

/** `before` is what the same tab was: whoever only looks at another one has reached no server. */
function connectionCue(
  before: ConnectionState | undefined,
  state: ConnectionState,
): SoundEventKey | undefined {
  if (!before || before === state) return undefined
  if (state === 'connected') return 'connection.connected'
  // "error" counts as refused only if the tab was not connected just before.
  return state === 'error' && before !== 'connected' ? 'connection.refused' : undefined
}
