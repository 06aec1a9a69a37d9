import { isDeepStrictEqual } from 'node:util'
import { t } from '../i18n/app-locale.ts'
import {
  audioOf,
  changeTurn,
  closeTab,
  currentTurn,
  isMicrophoneOpen,
  mute,
  openTab,
  type Turns,
  turnOf,
  unmute,
} from './microphone.ts'
import type { Tab, TabRegistry } from './registry.ts'
import { speakingTab, voiceBindTab } from './speaking-tab.ts'
import { keepSound } from './stored-sound.ts'

// Each tab's own microphone and speakers. What a step changes in which tab is up to the rules in `microphone.ts`.

export const getActiveAudioState = (registry: TabRegistry) => audioOf(registry.turns, shownId(registry))

export function setActiveInputMuted(registry: TabRegistry, isMuted: boolean): void {
  choose(registry, isMuted, isMuted ? mute : unmute)
}

export function setActiveOutputMuted(registry: TabRegistry, isDeafened: boolean): void {
  choose(registry, isDeafened, (turns, tabId) => changeTurn(turns, tabId, { isDeafened }))
}

export function isMicActiveElsewhere(registry: TabRegistry): boolean {
  const { turns } = registry
  return isMicrophoneOpen(turns) && currentTurn(turns).tabId !== shownId(registry)
}

export function isVoiceDeafened(registry: TabRegistry): boolean {
  const tab = voiceBindTab(registry)
  return !!tab && isDeafened(registry, tab)
}

/** People hear nothing of that tab. */
export const isDeafened = ({ turns }: TabRegistry, tab: Tab) => audioOf(turns, tab.id).outputMuted

/** Of a tab that opens. */
export function openAudio(registry: TabRegistry, tab: Tab): void {
  const speaking = speakingTab(registry)?.session
  const own = speaking?.model.clientVisualState.get(speaking.service.ownClientId())
  change(registry, openTab(registry.turns, tab.id, shownId(registry), own?.whispering))
}

/** Of a tab that has gone. */
export function closeAudio(registry: TabRegistry, tab: Tab): void {
  const hadMicrophone = currentTurn(registry.turns).tabId === tab.id
  change(registry, closeTab(registry.turns, tab.id))
  const heir = speakingTab(registry)
  if (hadMicrophone && heir) tellReturn(registry, heir)
  keepSound(registry.application, currentTurn(registry.turns))
}

/** People may have thought that nobody hears them in a tab that they do not look at. */
export function tellWhenBack(registry: TabRegistry, tab: Tab): void {
  const { state, isUnsettled } = tab.session.model
  if (tab.isLost && !isUnsettled && tab !== registry.activeTab && tab === speakingTab(registry))
    tellReturn(registry, tab)
  tab.isLost = state === 'reconnecting' || (tab.isLost && isUnsettled)
}

/** To a new connection of the tab. */
export function introduceAudio(registry: TabRegistry, tab: Tab): void {
  tellServer(registry, tab)
  registry.news.onAudioStateChanged.tell()
}

/** People have gone away in that tab, or have come back. */
export function followAway(registry: TabRegistry, tab: Tab): void {
  change(registry, changeTurn(registry.turns, tab.id, { isAway: tab.session.model.away }))
}

/** Others would hear people there than they believe. Whoever asks for a server themselves knows where they go. */
export function setAstray(registry: TabRegistry, tab: Tab, isAstray: boolean): void {
  change(registry, changeTurn(registry.turns, tab.id, { isAstray }))
}

/** What people do in the shown tab is how they begin after the next start. */
function choose(registry: TabRegistry, isSilent: boolean, set: (turns: Turns, tabId: string) => Turns) {
  const { turns, activeTab, application } = registry
  // Whoever is away stays silent until they are back. A page that thought otherwise learns it.
  const mayChange = isSilent || !activeTab?.session.model.away
  change(registry, mayChange ? set(turns, shownId(registry)) : turns)
  keepSound(application, turnOf(registry.turns, shownId(registry)))
}

/** Each server learns what has changed for its tab. */
function change(registry: TabRegistry, next: Turns) {
  const last = registry.turns
  registry.turns = next
  for (const { tabId } of last) {
    const tab = registry.tabs.get(tabId)
    if (tab && !isDeepStrictEqual(audioOf(last, tabId), audioOf(next, tabId))) tellServer(registry, tab)
  }
  registry.news.onAudioStateChanged.tell()
}

function tellServer({ turns }: TabRegistry, { id, session }: Tab) {
  const { inputMuted, outputMuted } = audioOf(turns, id)
  session.service.updateOwnAudioState(inputMuted, outputMuted)
}

/** Nobody is heard again without knowing it. */
function tellReturn({ broadcast }: TabRegistry, { names, session }: Tab) {
  const text = t('voice.microphoneBack', { server: names?.label })
  session.service.pushEvent(text, 'info')
  broadcast('voice.warned', { text })
}

/** Without a tab, the next one is meant. */
const shownId = ({ activeTab, turns }: TabRegistry) => activeTab?.id ?? currentTurn(turns).tabId
