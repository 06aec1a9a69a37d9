import type { AudioEngine } from '@brondal/voice-engine/engine.ts'
import type { Audience, VoiceConnection } from '@brondal/voice-engine/messages.ts'
import { listeners } from '../application/listeners.ts'
import type { TestRegistry } from '../connections/testing.ts'
import type { NativeVoiceController, VoiceService, VoiceStatsSnapshot } from './contract.ts'
import type { createNativeVoiceController } from './controller/controller.ts'
import { createSending } from './controller/sending.ts'
import { createVoiceService } from './service.ts'

type Controller = ReturnType<typeof createNativeVoiceController>

const SILENCE: VoiceStatsSnapshot = {
  pingMs: null,
  connectionBind: 0,
  voiceBytesReceived: 0,
  voiceBytesSent: 0,
  jitterMs: 0,
}

/** Voice on the tabs of a registry. In place of sound there is only the way of the microphone to others. */
export function openTestVoice({ connections, events, settingsFolder }: TestRegistry) {
  const gate = {
    /** Whoever hears the microphone now. */
    openFor: null as Audience | null,
    /** Everybody who has heard it, one after the other. */
    heardBy: [] as Audience[],
    waitsForSpeech: false,
    isDeafened: false,
    closings: 0,
  }
  function close() {
    gate.closings += 1
    gate.openFor = null
  }
  const engine: Partial<AudioEngine> = {
    on: () => () => {},
    decision: () => gate.closings,
    close_gate: close,
    async open_gate({ audience }) {
      gate.openFor = audience
      gate.heardBy.push(audience)
    },
    set_deafened: (isDeafened) => Object.assign(gate, { isDeafened }),
  }
  let attached: VoiceConnection | null = null
  const controller: Partial<Controller> = {
    ...createSending({ engine: engine as AudioEngine, controller: {} as NativeVoiceController }),
    initialize: async () => {},
    isInitialized: () => true,
    applySettings() {},
    setVoiceActivation: (waitsForSpeech) => Object.assign(gate, { waitsForSpeech }),
    isAttachedTo: (connection) => connection === attached,
    stopTransmitSound() {},
    isWavRecording: () => false,
    getVoiceStatsSnapshot: () => SILENCE,
    softSwitchDevices: async () => {},
    onDevicesChanged() {},
    onMicrophoneSilent() {},
    onRecordingFull: listeners(),
  }
  const service = createVoiceService({
    connection: connections,
    broadcast: (event, payload) => events.push({ event, payload }),
    controller: controller as Controller,
    settingsFolder,
  })

  /** What the other files of voice do beside it. */
  const neighbours: Partial<VoiceService> = {
    usesNativeVoice: () => true,
    async ensureNativeVoiceController() {
      const handle = service.servedSession()?.model.client?.getNativeHandle()
      if (!handle) return null
      if (handle !== (attached as unknown)) close()
      attached = handle as unknown as VoiceConnection
      return controller as Controller
    },
    rewarmNativeVoiceClients() {},
    pushClientLocalAudio() {},
    dropUnresolvedClientLocalAudio() {},
    reapplyPluginClientAudio() {},
    persistDevicePreferences() {},
    openChosenDevices: async () => {},
  }
  Object.assign(service, neighbours)
  return { service, gate }
}
