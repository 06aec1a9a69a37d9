import type { VoiceState } from '@brondal/shared/voice/records.ts'
import type { Speaking } from './speaking.ts'

/** What pages know of voice. */
export function createVoiceState({ connection, broadcast, choices, controller, service }: Speaking) {
  function getState(): VoiceState {
    const { inputMuted, outputMuted } = connection.getActiveAudioState()
    const { inputDeviceId, outputDeviceId, voiceActivation, pushToTalk, activationThreshold } = choices
    return {
      muted: inputMuted,
      deafened: outputMuted,
      inputDeviceId,
      outputDeviceId,
      voiceActivation,
      pushToTalk,
      pttHeld: service.isPttHeld(),
      activationThreshold,
      micElsewhereActive: connection.isMicActiveElsewhere(),
      // Before anybody is connected, no page has to speak. During a connect, it would begin to.
      nativeVoice: !service.servedSession() || service.usesNativeVoice(),
      ...service.whisperState(),
      recording: controller.isWavRecording(),
    }
  }
  return { getState, broadcastState: () => broadcast('voice.stateChanged', getState()) }
}
