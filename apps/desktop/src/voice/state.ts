import type { VoiceState } from '@brondal/shared/voice/records.ts'
import { findWhispered, speechAudience } from './audience.ts'
import { isWavRecording } from './controller/recording.ts'
import { servedSession, usesNativeVoice } from './served-tab.ts'
import type { Voice, Whisper } from './voice.ts'

/** What pages know of voice. */
export function getState(voice: Voice): VoiceState {
  const { connection, choices, controller, whisper } = voice
  const { inputMuted, outputMuted } = connection.getActiveAudioState()
  const { inputDeviceId, outputDeviceId, voiceActivation, pushToTalk, activationThreshold } = choices
  const shownWhisper = whisper.isRefused ? null : (whisper.held ?? whisper.chosen)
  return {
    muted: inputMuted,
    deafened: outputMuted,
    inputDeviceId,
    outputDeviceId,
    voiceActivation,
    pushToTalk,
    pttHeld: voice.isPttHeld,
    activationThreshold,
    micElsewhereActive: connection.isMicActiveElsewhere(),
    // Before anybody is connected, no page has to speak. During a connect, it would begin to.
    nativeVoice: !servedSession(voice) || usesNativeVoice(voice),
    whisperTarget: shownWhisper ? withCurrentIds(voice, shownWhisper) : undefined,
    whisperHeld: isWhisperShown(voice),
    recording: isWavRecording(controller),
  }
}

export const broadcastState = (voice: Voice) => voice.broadcast('voice.stateChanged', getState(voice))

/** That to a list shows while somebody hears it. One that was begun with a click shows until people end it. */
const isWhisperShown = (voice: Voice) =>
  voice.whisper.held !== null && (!voice.whisper.held.target.listId || speechAudience(voice) !== null)

/** Whoever has come back has another id. */
function withCurrentIds(voice: Voice, whisper: Whisper) {
  const { target } = whisper
  const found = findWhispered(voice, whisper)
  if (!found) return target
  const ids = found.clientIds.map((id) => `u-${id}`)
  return { ...target, ...found, userId: ids.includes(target.userId) ? target.userId : (ids[0] ?? '') }
}
