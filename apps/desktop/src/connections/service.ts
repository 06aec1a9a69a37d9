import type { Application } from '../application/application.ts'
import { listeners } from '../application/listeners.ts'
import type { ServerTabs } from '../session/server-tabs.ts'
import { followBadges } from './account.ts'
import {
  getActiveAudioState,
  isMicActiveElsewhere,
  isVoiceDeafened,
  setActiveInputMuted,
  setActiveOutputMuted,
} from './audio.ts'
import { setAway } from './away.ts'
import { connect } from './connect.ts'
import { disconnect, disconnectAll, shutdown } from './disconnect.ts'
import { currentTurn, turnOfNextTab } from './microphone.ts'
import { active, pluginSession, runWithPinnedConnection, tryActive, trySession } from './pins.ts'
import { getQuitMessage, setQuitMessage } from './quit-message.ts'
import type { TabRegistry } from './registry.ts'
import { getTransmitConnectionId, getVoiceBindConnectionId } from './speaking-tab.ts'
import { readSound } from './stored-sound.ts'
import { handleSystemResume } from './system-resume.ts'
import { listConnections, listPluginConnections, setActive } from './tabs.ts'

type RegistryNeeds = Pick<TabRegistry, 'broadcast' | 'followers'>

/** The server tabs of the program, as other folders find them. */
export function createConnectionService(application: Application, needs: RegistryNeeds): ServerTabs {
  return createService(createRegistry(application, needs))
}

/** There is one for the life of the process. */
export function createRegistry(
  application: Application,
  { broadcast, followers }: RegistryNeeds,
): TabRegistry {
  const registry: TabRegistry = {
    application,
    broadcast,
    followers,
    news: {
      onIncomingVoice: listeners(),
      onConnectionRemoved: listeners(),
      onAudioStateChanged: listeners(),
      onActiveConnectionChanged: listeners(),
      onSessionConnected: listeners(),
      onTreeChanged: listeners(),
      onWhisperNoTargets: listeners(),
      onOwnTalkingChanged: listeners(),
    },
    tabs: new Map(),
    activeTab: null,
    turns: turnOfNextTab(readSound(application)),
    isOwnTalking: false,
  }
  followBadges(registry)
  return registry
}

/** What other folders ask of the tabs, each with the function that answers it. */
export function createService(registry: TabRegistry): ServerTabs {
  const { news } = registry
  return {
    connect: (...order) => connect(registry, ...order),
    disconnect: (request) => disconnect(registry, request),
    disconnectAll: () => disconnectAll(registry),
    shutdown: () => shutdown(registry),
    getQuitMessage: () => getQuitMessage(registry),
    setQuitMessage: (message) => setQuitMessage(registry, message),
    handleSystemResume: () => handleSystemResume(registry),

    listConnections: () => listConnections(registry),
    listPluginConnections: () => listPluginConnections(registry),
    getActiveConnectionId: () => registry.activeTab?.id ?? null,
    setActive: (choice) => setActive(registry, choice),

    runWithPinnedConnection,
    active: () => active(registry),
    tryActive: () => tryActive(registry),
    trySession: (connectionId) => trySession(registry, connectionId),
    pluginSession: (target) => pluginSession(registry, target),

    getActiveAudioState: () => getActiveAudioState(registry),
    setActiveInputMuted: (muted) => setActiveInputMuted(registry, muted),
    setActiveOutputMuted: (muted) => setActiveOutputMuted(registry, muted),
    isMicActiveElsewhere: () => isMicActiveElsewhere(registry),
    getMicrophoneConnectionId: () => currentTurn(registry.turns).tabId,
    getTransmitConnectionId: () => getTransmitConnectionId(registry),
    getVoiceBindConnectionId: () => getVoiceBindConnectionId(registry),
    isVoiceDeafened: () => isVoiceDeafened(registry),
    isOwnTalking: () => registry.isOwnTalking,

    setAway: (...choice) => setAway(registry, ...choice),
    isAway: () => !!registry.activeTab?.session.model.away,

    onIncomingVoice: news.onIncomingVoice,
    onConnectionRemoved: news.onConnectionRemoved,
    onAudioStateChanged: news.onAudioStateChanged,
    onActiveConnectionChanged: news.onActiveConnectionChanged,
    onSessionConnected: news.onSessionConnected,
    onTreeChanged: news.onTreeChanged,
    onWhisperNoTargets: news.onWhisperNoTargets,
    onOwnTalkingChanged: news.onOwnTalkingChanged,
  }
}
