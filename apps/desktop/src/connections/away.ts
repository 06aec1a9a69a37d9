import { Failure } from '../i18n/failure.ts'
import { setAway } from '../server/own-client/away.ts'
import type { RegistryCore, Tab } from './core.ts'
import type { AwayOperations } from './operations.ts'

/** Whoever is away neither speaks nor hears in that tab, and finds it as it was when they come back. */
export function createAway({ tabs, service }: RegistryCore): AwayOperations {
  /** Whoever is back speaks here again, wherever they have spoken meanwhile. */
  function comeBack(tab: Tab) {
    if (tab === tabs.active && tab.audioBeforeAway?.inputMuted === false) service.muteOtherMicrophones(tab)
    service.restoreAwayAudio(tab)
  }

  return {
    async setAway({ away, message = '', all = false }, connectionId) {
      const shown = tabs.get(connectionId ?? service.getActiveConnectionId() ?? '')
      const meant = all ? [...tabs.values()] : shown ? [shown] : []
      if (meant.length === 0) throw new Failure('connection.notConnected')
      for (const tab of meant) {
        const { model, service: session } = tab.session
        const wasAway = model.away
        await setAway(tab.session, away, message)
        // People may have changed their mind while the server took its time.
        if (model.away) service.applyAwayAudio(tab)
        else comeBack(tab)
        // Before, they could not have heard it.
        if (wasAway && !model.away) session.emitSound('away_deactivated')
      }
      service.emitConnectionsChanged()
    },
    isAway: () => !!tabs.active?.session.model.away,

    applyAwayAudio(tab) {
      const { inputMuted, outputMuted } = tab.audio
      tab.audioBeforeAway ??= { inputMuted, outputMuted }
      service.changeAudio(tab, { inputMuted: true, outputMuted: true })
    },
    restoreAwayAudio(tab) {
      if (!tab.audioBeforeAway) return
      const { inputMuted, outputMuted } = tab.audioBeforeAway
      tab.audioBeforeAway = undefined
      // Otherwise a mere look at this tab would take the microphone along.
      const speaksElsewhere = tabs.values().some((other) => other !== tab && !other.audio.inputMuted)
      service.changeAudio(tab, { inputMuted: inputMuted || speaksElsewhere, outputMuted })
    },
  }
}
