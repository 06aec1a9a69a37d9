import { Failure } from '../i18n/failure.ts'
import { setAway } from '../server/own-client/away.ts'
import type { TabAway } from '../session/server-tabs.ts'
import type { RegistryCore, Tab } from './core.ts'

/** Whoever is away neither speaks nor hears in that tab. */
export function createAway({ tabs, service }: RegistryCore): TabAway {
  async function setAwayIn(tab: Tab, away: boolean, message: string) {
    const { model, service: session } = tab.session
    const wasAway = model.away
    const told = setAway(tab.session, away, message)
    // However long the server takes, nobody is heard after they have gone.
    service.followAway(tab)
    // Before, they could not have heard it.
    if (wasAway && !away) session.emitSound('away_deactivated')
    await told
  }

  return {
    async setAway({ away, message = '', all = false }, connectionId) {
      const shown = tabs.get(connectionId ?? service.getActiveConnectionId() ?? '')
      const meant = all ? [...tabs.values()] : shown ? [shown] : []
      if (meant.length === 0) throw new Failure('connection.notConnected')
      await Promise.all(meant.map((tab) => setAwayIn(tab, away, message)))
      service.emitConnectionsChanged()
    },
    isAway: () => !!tabs.active?.session.model.away,
  }
}
