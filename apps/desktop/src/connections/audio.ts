import { join } from 'node:path'
import { StoredPreferences } from '../settings/stored-preferences.ts'
import type { RegistryCore, Tab } from './core.ts'
import type { AudioOperations, ConnectionAudioState } from './operations.ts'

/** Each tab's own microphone and speakers. People speak in one tab at a time. */
export function createAudio({ tabs, settingsFolder, service }: RegistryCore): AudioOperations {
  const file = new StoredPreferences<Partial<ConnectionAudioState>>(
    join(settingsFolder, 'audio-prefs.json'),
    {},
  )
  /** How the next first tab begins. */
  const preferred = readPreferred(file.get())
  let isOwnTalking = false

  function prefer(change: Partial<ConnectionAudioState>) {
    file.patch(Object.assign(preferred, change))
  }

  /** Whoever is away stays silent until they are back. */
  function isRefused(muted: boolean) {
    return !muted && !!tabs.active?.session.model.away
  }

  /** Without a tab, the next one begins like that. */
  function changeActive(change: Partial<ConnectionAudioState>) {
    if (tabs.active) service.changeAudio(tabs.active, change)
    else service.onAudioStateChanged.tell()
  }

  const isConnected = (tab: Tab) => tab.session.model.state === 'connected'
  const transmits = (tab: Tab) => !tab.audio.inputMuted && !tab.audio.outputMuted && isConnected(tab)
  /** The active tab counts first. */
  const firstTab = (fits: (tab: Tab) => boolean) =>
    tabs.active && fits(tabs.active) ? tabs.active : tabs.values().find(fits)
  const voiceBindTab = () => firstTab(transmits) ?? firstTab(isConnected) ?? tabs.active

  return {
    getActiveAudioState: () => ({ ...(tabs.active?.audio ?? preferred) }),
    setActiveInputMuted(inputMuted) {
      if (isRefused(inputMuted)) return
      prefer({ inputMuted })
      changeActive({ inputMuted })
      if (!inputMuted && tabs.active) service.muteOtherMicrophones(tabs.active)
    },
    setActiveOutputMuted(outputMuted) {
      if (isRefused(outputMuted)) return
      prefer({ outputMuted })
      changeActive({ outputMuted })
    },
    getActiveMicMutedBeforeDeafen: () => (tabs.active?.audio ?? preferred).micMutedBeforeDeafen,
    setActiveMicMutedBeforeDeafen(micMutedBeforeDeafen) {
      if (tabs.active) tabs.active.audio.micMutedBeforeDeafen = micMutedBeforeDeafen
      prefer({ micMutedBeforeDeafen })
    },
    isMicActiveElsewhere: () =>
      !!tabs.active &&
      tabs.values().some((tab) => tab !== tabs.active && !tab.audio.inputMuted && !tab.audio.outputMuted),

    getTransmitConnectionId: () => firstTab(transmits)?.id ?? null,
    getVoiceBindConnectionId: () => voiceBindTab()?.id ?? null,
    isVoiceDeafened: () => !!voiceBindTab()?.audio.outputMuted,

    audioForNewTab() {
      if (tabs.size === 0) return { ...preferred, inputMuted: preferred.inputMuted || preferred.outputMuted }
      const source = tabs.active?.audioBeforeAway ?? tabs.active?.audio ?? preferred
      const { outputMuted } = source
      return { inputMuted: outputMuted, outputMuted, micMutedBeforeDeafen: outputMuted }
    },
    muteOtherMicrophones(speaking) {
      const others = tabs.values().filter((tab) => tab !== speaking && !tab.audio.inputMuted)
      for (const tab of others) service.changeAudio(tab, { inputMuted: true })
    },
    takeMicrophone(tab) {
      if (tab.audio.inputMuted) return
      tab.tookMicrophoneFrom = tabs.values().find((other) => other !== tab && !other.audio.inputMuted)
      service.muteOtherMicrophones(tab)
    },
    returnMicrophone(tab) {
      const speaker = tab.tookMicrophoneFrom
      const taker = tabs.values().find((other) => other.tookMicrophoneFrom === tab)
      if (taker) taker.tookMicrophoneFrom = speaker
      else if (speaker && tabs.has(speaker.id) && !speaker.session.model.away && !tab.audio.inputMuted) {
        service.changeAudio(speaker, { inputMuted: false })
      }
    },
    changeAudio(tab, change) {
      const { inputMuted, outputMuted } = Object.assign(tab.audio, change)
      tab.session.service.updateOwnAudioState(inputMuted, outputMuted)
      service.onAudioStateChanged.tell()
    },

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

function readPreferred(stored: Partial<ConnectionAudioState>): ConnectionAudioState {
  const [inputMuted, outputMuted] = [stored.inputMuted === true, stored.outputMuted === true]
  return {
    // Who hears nothing does not speak either.
    inputMuted: inputMuted || outputMuted,
    outputMuted,
    micMutedBeforeDeafen: stored.micMutedBeforeDeafen ?? (inputMuted && outputMuted),
  }
}
