import { connectionHostKey } from '@brondal/shared/connect/host-port.ts'
import type { ConnectionState, ConnectRequest } from '@brondal/shared/records/connection.ts'
import { t } from '../i18n/app-locale.ts'
import type { StoredIdentity } from '../identity/identity-service.ts'
import type { ConnectError } from '../protocol/connect-errors.ts'
import { VoipConnectAbortedError } from '../session/connect-errors.ts'
import type { Session } from '../session/session.ts'
import type { RegistryCore, Tab } from './core.ts'
import type { ConnectOperations } from './operations.ts'
import { withoutPin } from './pins.ts'

export function createConnect({ tabs, broadcast, identities, service }: RegistryCore): ConnectOperations {
  let lastConnect: Promise<unknown> = Promise.resolve()
  let waiting = new AbortController()

  async function runConnect(request: ConnectRequest, shownId?: string): Promise<ConnectionState> {
    if (request.identityId) identities.setActive(request.identityId)
    const identity = identities.getActive()
    const reused = findTabFor(request, shownId)
    const tab = reused ?? service.openTab()
    try {
      if (tab.session.model.state === 'reconnecting') await startAnew(tab)
      tabs.active = tab
      service.emitConnectionsChanged()
      service.onAudioStateChanged.tell()
      return await enterServer(tab, request, identity)
    } catch (error) {
      if (tab.closing.signal.aborted) return 'disconnected'
      // Something newer owns the session, and reports for itself.
      if (error instanceof VoipConnectAbortedError) return tab.session.model.state
      // A connect can fail before the session has begun it: the windows still believe in it.
      if (reused) tab.session.service.broadcastState()
      else service.removeTab(tab)
      throw error
    }
  }

  /** A server never fills two tabs. */
  function findTabFor({ address, newTab }: ConnectRequest, shownId?: string): Tab | undefined {
    const open = tabs
      .values()
      .filter((tab) => !tab.closing.signal.aborted)
      .toArray()
    const host = connectionHostKey(address)
    return (
      open.find(
        ({ session }) => isInUse(session) && connectionHostKey(session.service.getConnectAddress()) === host,
      ) ?? (newTab ? undefined : open.find((tab) => (shownId ? tab.id === shownId : tab === tabs.active)))
    )
  }

  /** The session gives up its own attempts, and forgets what people chose for the lost connection. */
  async function startAnew(tab: Tab) {
    await whileOpen(tab, () => tab.session.service.disconnect())
    tabs.delete(tab.id)
    tabs.set(tab.id, tab)
  }

  function showConnecting({ id }: Tab) {
    broadcast('connection.stateChanged', { connectionId: id, state: 'connecting' })
  }

  async function enterServer(tab: Tab, request: ConnectRequest, identity: StoredIdentity) {
    showConnecting(tab)
    try {
      return await whileOpen(tab, () => tab.session.service.connect(request, identity))
    } catch (error) {
      const { requiredSecurityLevel } = error as ConnectError
      if (!requiredSecurityLevel) throw error
      showConnecting(tab)
      const improved = await raiseSecurityLevel(tab, identity, requiredSecurityLevel)
      return await whileOpen(tab, () => tab.session.service.connect(request, improved))
    }
  }

  async function raiseSecurityLevel(tab: Tab, { id, securityLevel }: StoredIdentity, wantedLevel: number) {
    const { service: session } = tab.session
    session.logSystem(t('connection.raisingLevel', { wantedLevel, securityLevel }), 'connecting')
    const improved = await whileOpen(tab, () => identities.improveSecurityLevel(id, wantedLevel))
    session.logSystem(t('connection.levelRaised', { securityLevel: improved.securityLevel }), 'connecting')
    return improved
  }

  return {
    connect(request, connectionId) {
      const { signal } = waiting
      // What the connection does later belongs to its tab, and not to the window that asked for it.
      const connected = withoutPin(() =>
        lastConnect.then(() => (signal.aborted ? 'disconnected' : runConnect(request, connectionId))),
      )
      lastConnect = connected.catch(() => {})
      return connected
    },
    cancelWaitingConnects() {
      waiting.abort()
      waiting = new AbortController()
    },
  }
}

const isInUse = ({ model }: Session) => !['disconnected', 'error'].includes(model.state)

/** Settles with the work, or fails as soon as the tab closes: nobody waits for a closed tab. */
async function whileOpen<Result>({ closing: { signal } }: Tab, work: () => Promise<Result>): Promise<Result> {
  signal.throwIfAborted()
  const closed = Promise.withResolvers<never>()
  const giveUp = () => closed.reject(signal.reason)
  signal.addEventListener('abort', giveUp)
  return Promise.race([work(), closed.promise]).finally(() => signal.removeEventListener('abort', giveUp))
}
