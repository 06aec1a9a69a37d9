import type { Speaking } from './speaking.ts'

/**
 * The microphone and the speakers of the shown tab. Whoever hears nothing does not speak either, and finds the
 * microphone as it was before. The registry of tabs tells everybody who follows it.
 */
export function createMuting({ connection, service }: Speaking) {
  /** Whoever is away stays silent. A page that thought otherwise learns it. */
  function isRefused(isSilent: boolean): boolean {
    if (isSilent || !connection.isAway()) return false
    service.broadcastState()
    return true
  }

  function setDeafened(deafened: boolean): void {
    if (isRefused(deafened)) return
    const { inputMuted, outputMuted } = connection.getActiveAudioState()
    if (deafened) {
      if (!outputMuted) connection.setActiveMicMutedBeforeDeafen(inputMuted)
      connection.setActiveInputMuted(true)
      connection.setActiveOutputMuted(true)
      return
    }
    const staysMuted = connection.getActiveMicMutedBeforeDeafen()
    connection.setActiveOutputMuted(false)
    if (!outputMuted) return
    connection.setActiveInputMuted(staysMuted)
    connection.setActiveMicMutedBeforeDeafen(false)
  }

  return {
    setDeafened,
    setMuted(muted: boolean): void {
      if (isRefused(muted)) return
      const { outputMuted } = connection.getActiveAudioState()
      if (outputMuted) connection.setActiveMicMutedBeforeDeafen(muted)
      // To be heard, people come back as a whole.
      if (outputMuted && !muted) setDeafened(false)
      else connection.setActiveInputMuted(muted)
    },
  }
}
