/*
 * Switches the performance measures and the voice statistics on or off together, depending on
 * whether some connection is active. The state is worked out anew from the connection list at each
 * call, so no earlier state has to be passed in. The statistics get a callback that collects
 * current figures from the controller and the choices.
 */
import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import { readVoiceStats } from './controller/diagnostics.ts'
import { resetVoicePerformance, setVoicePerformanceActive } from './performance.ts'
import { getSharedNativeVoice } from './shared-voice.ts'
import type { VoiceStats } from './statistics/line.ts'
import { setVoiceStatsActive } from './statistics.ts'
import type { Voice } from './voice.ts'

const ACTIVE: ConnectionState[] = ['connected', 'connecting', 'reconnecting']

/** While people are on a server, or on their way to one, the computer stays awake and the log tells how voice fares. */
export function followActivity(voice: Voice): void {
  const { connections } = voice.connection.listConnections()
  const isActive = connections.some(({ state }) => ACTIVE.includes(state))
  setVoicePerformanceActive(isActive)
  // Not awaited, so the caller goes on at once. The callback reads the choices when it is called,
  // not now.
  void setVoiceStatsActive(isActive, () => getVoiceStatsSnapshot(voice))
}

/** Before the application leaves its servers. */
export async function endVoiceActivity(): Promise<void> {
  resetVoicePerformance()
  await setVoiceStatsActive(false)
}

function getVoiceStatsSnapshot(voice: Voice): VoiceStats | null {
  const controller = getSharedNativeVoice(voice)
  if (!controller) return null
  const { captureBackend, playbackBackend, noiseSuppressionStrength: noiseSuppression } = voice.choices
  const { pushToTalk, voiceActivation, voiceActivationMode, autoGain } = voice.choices
  // Noise suppression 0, no automatic gain and voice activation by `volume-gate` count as
  // unprocessed; with `hybrid` instead, the same settings count as processed.
  const listensForSpeech = voiceActivation && voiceActivationMode !== 'volume-gate'
  return {
    ...readVoiceStats(controller),
    captureBackend,
    playbackBackend,
    mode: pushToTalk ? 'ptt' : voiceActivation ? 'vad' : 'continuous',
    noiseSuppression,
    processedTransmit: noiseSuppression > 0 || autoGain || listensForSpeech,
  }
}
