import { currentTurn, isMicrophoneOpen } from './microphone.ts'
import type { Tab, TabRegistry } from './registry.ts'

/** The tab that people speak in: the one that has the microphone, as long as that is open and the tab connected. */
export function speakingTab({ tabs, turns }: TabRegistry): Tab | undefined {
  const tab = tabs.get(currentTurn(turns).tabId)
  if (!isMicrophoneOpen(turns) || !isConnected(tab) || tab.session.model.isUnsettled) return undefined
  // Whoever leaves for another server believes that nobody hears them any more.
  return tab.staying ? undefined : tab
}

/** The tab that the sound devices serve: the one people speak in, else one to listen to. */
export function voiceBindTab(registry: TabRegistry): Tab | null {
  const { tabs, activeTab } = registry
  return [speakingTab(registry), activeTab, ...tabs.values()].find(isConnected) ?? activeTab
}

export const getTransmitConnectionId = (registry: TabRegistry) => speakingTab(registry)?.id ?? null

export const getVoiceBindConnectionId = (registry: TabRegistry) => voiceBindTab(registry)?.id ?? null

export function syncActiveOwnTalking(registry: TabRegistry): void {
  const talks = !!voiceBindTab(registry)?.session.service.isOwnTalking()
  if (talks === registry.isOwnTalking) return
  registry.isOwnTalking = talks
  registry.news.onOwnTalkingChanged.tell()
}

const isConnected = (tab: Tab | null | undefined): tab is Tab => tab?.session.model.state === 'connected'
