import { listeners } from '../application/listeners.ts'
import type { RegistryHandlers } from './operations.ts'

/** What other services hear directly. */
export function createHandlers(): RegistryHandlers {
  return {
    onIncomingVoice: listeners(),
    onConnectionRemoved: listeners(),
    onAudioStateChanged: listeners(),
    onActiveConnectionChanged: listeners(),
    onSessionConnected: listeners(),
    onTreeChanged: listeners(),
    onWhisperNoTargets: listeners(),
    onOwnTalkingChanged: listeners(),
  }
}
