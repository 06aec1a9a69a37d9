import type { RegistryCore } from './core.ts'
import type { AwayOperations } from './operations.ts'

/** Whoever is away neither speaks nor hears in that tab, and finds it as it was when they come back. */
export function createAway({ tabs, service }: RegistryCore): AwayOperations {
  return {
    async setAway({ away, message = '', all = false }) {
      const meant = all ? [...tabs.values()] : tabs.active ? [tabs.active] : []
      if (meant.length === 0) throw new Error('Nicht mit einem Server verbunden')
      for (const tab of meant) {
        await tab.session.setAway(away, message)
        // People may have changed their mind while the server took its time.
        if (tab.session.isAway()) service.applyAwayAudio(tab)
        else service.restoreAwayAudio(tab)
      }
      service.emitConnectionsChanged()
    },
    isAway: () => !!service.tryActive()?.isAway(),

    applyAwayAudio(tab) {
      const { inputMuted, outputMuted } = tab.audio
      tab.audioBeforeAway ??= { inputMuted, outputMuted }
      service.changeAudio(tab, { inputMuted: true, outputMuted: true })
    },
    restoreAwayAudio(tab) {
      if (!tab.audioBeforeAway) return
      const { audioBeforeAway } = tab
      tab.audioBeforeAway = undefined
      service.changeAudio(tab, audioBeforeAway)
    },
  }
}
