import type { SetAwayRequest } from '@brondal/shared/own-client/records.ts'
import { Failure } from '../i18n/failure.ts'
import { setAway as tellServer } from '../server/own-client/away.ts'
import { followAway } from './audio.ts'
import type { Tab, TabRegistry } from './registry.ts'
import { emitConnectionsChanged } from './tabs.ts'

/** Whoever is away neither speaks nor hears in that tab. */
export async function setAway(
  registry: TabRegistry,
  { away, message = '', all = false }: SetAwayRequest,
  connectionId?: string,
): Promise<void> {
  const { tabs, activeTab } = registry
  const shown = connectionId === undefined ? activeTab : tabs.get(connectionId)
  const meant = all ? [...tabs.values()] : shown ? [shown] : []
  if (meant.length === 0) throw new Failure('connection.notConnected')
  await Promise.all(meant.map((tab) => setAwayIn(registry, tab, away, message)))
  emitConnectionsChanged(registry)
}

async function setAwayIn(registry: TabRegistry, tab: Tab, away: boolean, message: string) {
  const { model, service } = tab.session
  const wasAway = model.away
  const told = tellServer(tab.session, away, message)
  // However long the server takes, nobody is heard after they have gone.
  followAway(registry, tab)
  // Before, they could not have heard it.
  if (wasAway && !away) service.emitSound('away_deactivated')
  await told
}
