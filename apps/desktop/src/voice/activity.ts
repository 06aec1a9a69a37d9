import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import type { Voice } from './contract.ts'
import { resetVoicePerformance, setVoicePerformanceActive } from './performance.ts'
import type { VoiceStats } from './statistics/line.ts'
import { setVoiceStatsActive } from './statistics.ts'

const ACTIVE: ConnectionState[] = ['connected', 'connecting', 'reconnecting']

/** While people are on a server, or on their way to one, the computer stays awake and the log tells how voice fares. */
export function createVoiceActivity({ connection, choices, service }: Voice) {
  function getVoiceStatsSnapshot(): VoiceStats | null {
    const controller = service.getSharedNativeVoice()
    if (!controller) return null
    const { captureBackend, playbackBackend, noiseSuppressionStrength: noiseSuppression } = choices
    const { pushToTalk, voiceActivation, voiceActivationMode, autoGain } = choices
    const listensForSpeech = voiceActivation && voiceActivationMode !== 'volume-gate'
    return {
      ...controller.getVoiceStatsSnapshot(),
      captureBackend,
      playbackBackend,
      mode: pushToTalk ? 'ptt' : voiceActivation ? 'vad' : 'continuous',
      noiseSuppression,
      processedTransmit: noiseSuppression > 0 || autoGain || listensForSpeech,
    }
  }

  function follow(): void {
    const isActive = connection.listConnections().connections.some(({ state }) => ACTIVE.includes(state))
    setVoicePerformanceActive(isActive)
    void setVoiceStatsActive(isActive, getVoiceStatsSnapshot)
  }
  connection.onAudioStateChanged(follow)
  connection.onActiveConnectionChanged(follow)

  return {
    getVoiceStatsSnapshot,
    /** Before the application leaves its servers. */
    async endVoiceActivity(): Promise<void> {
      resetVoicePerformance()
      await setVoiceStatsActive(false)
    },
  }
}
