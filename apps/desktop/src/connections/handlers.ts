import { listeners } from '../application/listeners.ts'
import type { TabNews } from '../session/server-tabs.ts'

/** What other services hear directly. */
export function createHandlers(): TabNews {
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
