import { join } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import { t } from '../i18n/app-locale.ts'
import { StoredPreferences } from '../settings/stored-preferences.ts'
import type { RegistryCore, Tab } from './core.ts'
import {
  audioOf,
  changeTurn,
  closeTab,
  currentTurn,
  isMicrophoneOpen,
  mute,
  openTab,
  type TabSound,
  type Turns,
  turnOf,
  turnOfNextTab,
  unmute,
} from './microphone.ts'
import type { AudioOperations } from './operations.ts'

/** Each tab's own microphone and speakers. People speak in one tab at a time. */
export function createAudio({ tabs, broadcast, settingsFolder, service }: RegistryCore): AudioOperations {
  const file = new StoredPreferences<StoredSound>(join(settingsFolder, 'audio-prefs.json'), {})
  let turns = turnOfNextTab(readSound(file.get()))
  let isOwnTalking = false

  /** Each server learns what has changed for its tab. */
  function change(next: Turns) {
    const last = turns
    turns = next
    for (const { tabId } of last) {
      const tab = tabs.get(tabId)
      if (tab && !isDeepStrictEqual(audioOf(last, tabId), audioOf(next, tabId))) tellServer(tab)
    }
    service.onAudioStateChanged.tell()
  }
  function tellServer({ id, session }: Tab) {
    const { inputMuted, outputMuted } = audioOf(turns, id)
    session.service.updateOwnAudioState(inputMuted, outputMuted)
  }

  /** Without a tab, the next one is meant. */
  const shownId = () => tabs.active?.id ?? currentTurn(turns).tabId
  /** What people do in the shown tab is how they begin after the next start. */
  function choose(next: Turns) {
    change(next)
    file.patch(storedSound(turnOf(turns, shownId())))
  }
  /** Whoever is away stays silent until they are back. A page that thought otherwise learns it. */
  const mayChange = (isSilent: boolean) => isSilent || !tabs.active?.session.model.away

  const isConnected = (tab: Tab | null | undefined) => tab?.session.model.state === 'connected'
  function speakingTab(): Tab | undefined {
    const tab = tabs.get(currentTurn(turns).tabId)
    // Whoever leaves for another server believes that nobody hears them any more.
    return isMicrophoneOpen(turns) && isConnected(tab) && !tab?.staying ? tab : undefined
  }
  const listeningTab = () => (isConnected(tabs.active) ? tabs.active : tabs.values().find(isConnected))
  /** Nobody is heard again without knowing it. */
  function tellReturn({ names, session }: Tab) {
    const text = t('voice.microphoneBack', { server: names?.label })
    session.service.pushEvent(text, 'info')
    broadcast('voice.warned', { text })
  }
  const voiceBindTab = () => speakingTab() ?? listeningTab() ?? tabs.active

  return {
    getActiveAudioState: () => audioOf(turns, shownId()),
    setActiveInputMuted(isMuted) {
      const set = isMuted ? mute : unmute
      choose(mayChange(isMuted) ? set(turns, shownId()) : turns)
    },
    setActiveOutputMuted: (isDeafened) =>
      choose(mayChange(isDeafened) ? changeTurn(turns, shownId(), { isDeafened }) : turns),
    isMicActiveElsewhere: () => isMicrophoneOpen(turns) && currentTurn(turns).tabId !== shownId(),

    getTransmitConnectionId: () => speakingTab()?.id ?? null,
    getVoiceBindConnectionId: () => voiceBindTab()?.id ?? null,
    isVoiceDeafened() {
      const tab = voiceBindTab()
      return !!tab && audioOf(turns, tab.id).outputMuted
    },
    isDeafened: (tab) => audioOf(turns, tab.id).outputMuted,

    openAudio: (tab) => change(openTab(turns, tab.id, shownId())),
    closeAudio(tab) {
      const hadMicrophone = currentTurn(turns).tabId === tab.id
      change(closeTab(turns, tab.id))
      const heir = speakingTab()
      if (hadMicrophone && heir) tellReturn(heir)
      file.patch(storedSound(currentTurn(turns)))
    },
    introduceAudio(tab) {
      tellServer(tab)
      service.onAudioStateChanged.tell()
    },
    followAway: (tab) => change(changeTurn(turns, tab.id, { isAway: tab.session.model.away })),

    isOwnTalking: () => isOwnTalking,
    syncActiveOwnTalking() {
      const tab = voiceBindTab()
      const talks = !!tab?.session.service.isOwnTalking()
      if (talks === isOwnTalking) return
      isOwnTalking = talks
      service.onOwnTalkingChanged.tell()
    },
  }
}

/** How the first tab begins. Who hears nothing does not speak either, and the microphone may have been muted before. */
type StoredSound = { inputMuted?: boolean; outputMuted?: boolean; micMutedBeforeDeafen?: boolean }

function readSound({ inputMuted, outputMuted, micMutedBeforeDeafen }: StoredSound): TabSound {
  const isMuted = inputMuted === true
  const isDeafened = outputMuted === true
  return { isMuted: isDeafened ? (micMutedBeforeDeafen ?? isMuted) : isMuted, isDeafened }
}

const storedSound = ({ isMuted, isDeafened }: TabSound): StoredSound => ({
  inputMuted: isMuted || isDeafened,
  outputMuted: isDeafened,
  micMutedBeforeDeafen: isMuted && isDeafened,
})
