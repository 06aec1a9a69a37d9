import { connectionHostKey } from '@brondal/shared/connect/host-port.ts'
import type { ConnectionState, ConnectRequest } from '@brondal/shared/connect/records.ts'
import { errorKey } from '@brondal/shared/errors/error-text.ts'
import { withoutPin } from '../application/pinned-tab.ts'
import { identitiesOf } from '../identity/identity-service.ts'
import { errorMessage } from '../protocol/errors.ts'
import { notePassword } from '../protocol/given-passwords.ts'
import type { StoredIdentity } from '../protocol/identity/ts-identity.ts'
import { unlessAborted } from '../protocol/unless-aborted.ts'
import { joinChannel } from '../server/channels/join.ts'
import { setOwnNickname } from '../server/own-client/own-client.ts'
import { serverNicknamesOf } from '../server-nicknames/service.ts'
import { mustBeAddress } from '../session/joining/address.ts'
import { VoipConnectAbortedError } from '../session/joining/connect-errors.ts'
import { enterNamedChannel } from '../session/joining/wanted-channel.ts'
import { disconnect, removeTab } from './disconnect.ts'
import { enterServer } from './enter-server.ts'
import { openTab } from './open-tab.ts'
import type { Tab, TabRegistry } from './registry.ts'
import { connectByNickname, type LocatedRequest } from './server-nickname.ts'
import { activateTab, emitConnectionsChanged } from './tabs.ts'
import { isAt, isCalled, isThereAs } from './whereabouts.ts'

/** Whoever has asked for a connect in the connect window may give it up there until it has ended. */
export type AskedConnect = ConnectRequest & { givenUp?: AbortSignal }

/** In the shown tab, unless the request wants a new one, or the server has one already. */
export function connect(
  registry: TabRegistry,
  request: AskedConnect,
  shownId?: string,
): Promise<ConnectionState> {
  // What the connection does later belongs to its tab, and not to the window that asked for it.
  return withoutPin(() => connectInTurn(registry, request, shownId))
}

/** Within a tab, connects follow one another. No server holds up the other tabs. */
async function connectInTurn(registry: TabRegistry, request: AskedConnect, shownId?: string) {
  mustBeAddress(request.address)
  notePassword(request.password)
  notePassword(request.channelPassword)
  const identities = identitiesOf(registry.application)
  const identity = request.identityId ? identities.get(request.identityId) : identities.getActive()
  const known = findTabFor(registry, request, shownId)
  const tab = known ?? openTab(registry)
  const run = () => runConnect(registry, tab, request, identity, !known)
  const connected = tab.connecting ? tab.connecting.ended.then(run) : run()
  const connecting = { host: connectionHostKey(request.address), ended: connected.then(nothing, nothing) }
  tab.connecting = connecting
  return connected.finally(() => {
    if (tab.connecting === connecting) tab.connecting = undefined
  })
}

async function runConnect(
  registry: TabRegistry,
  tab: Tab,
  asked: AskedConnect,
  identity: StoredIdentity,
  isNewTab: boolean,
): Promise<ConnectionState> {
  const { application, tabs, news } = registry
  const { givenUp, ...request } = asked
  if (tab.closing.signal.aborted || givenUp?.aborted) return 'disconnected'
  // The connect before this one has failed, and its new tab has gone with it.
  if (!tabs.has(tab.id)) return connect(registry, asked, tab.id)
  if (isThereAs(tab.session, request)) return showAgain(registry, tab, request)
  const giveUp = () => void disconnect(registry, { connectionId: tab.id })
  givenUp?.addEventListener('abort', giveUp)
  const staying = new AbortController()
  const signal = AbortSignal.any([tab.closing.signal, staying.signal])
  try {
    if (tab.session.model.state === 'reconnecting') await startAnew(registry, tab)
    if (tab.session.model.state === 'connected') tab.staying = staying
    registry.activeTab = tab
    emitConnectionsChanged(registry)
    news.onAudioStateChanged.tell()
    const enter = (located: LocatedRequest) => enterServer(registry, tab, located, identity, signal)
    const state = await unlessAborted(signal, () =>
      connectByNickname(serverNicknamesOf(application), tab.session, request, enter),
    )
    // What a bookmark names counts there alone: nobody appears elsewhere as somebody whom only a few know. A full disk
    // keeps nobody from a server: the choice then holds until the application ends.
    if (request.identityId && givenUp) identitiesOf(application).setActive(identity.id).catch(nothing)
    return state
  } catch (error) {
    // Whoever stays on another server is not on this one.
    if (tab.closing.signal.aborted || staying.signal.aborted) return 'disconnected'
    // Something newer owns the session, and reports for itself.
    if (error instanceof VoipConnectAbortedError) return tab.session.model.state
    // A connect can fail before the session has begun it: the windows still believe in it.
    if (isNewTab) removeTab(registry, tab)
    else tab.session.service.broadcastState()
    // People were warned of the server, and would rather not.
    if (errorKey(error) === 'voip.connectionRejected') return 'disconnected'
    throw error
  } finally {
    givenUp?.removeEventListener('abort', giveUp)
    tab.staying = undefined
    news.onAudioStateChanged.tell()
  }
}

/** Nobody leaves a server to come back as they are. */
async function showAgain(
  registry: TabRegistry,
  tab: Tab,
  { nickname, defaultChannel, channelPassword, privilegeKey }: ConnectRequest,
) {
  const { service } = tab.session
  if (tab !== registry.activeTab) activateTab(registry, tab)
  if (privilegeKey) {
    const used = service.requireConnectedClient().execCommand('tokenuse', { token: privilegeKey })
    await used.catch((error) => service.pushFailure('connection.privilegeKeyFailed', error, 'warn'))
  }
  if (!isCalled(tab.session, nickname)) {
    await setOwnNickname(tab.session, nickname).catch((error) =>
      service.pushEvent(errorMessage(error), 'error'),
    )
  }
  await enterNamedChannel(tab.session, defaultChannel, ({ id }) =>
    joinChannel(tab.session, `ch-${id}`, channelPassword),
  )
  return tab.session.model.state
}

/** A server never fills two tabs. */
function findTabFor(
  { tabs, activeTab }: TabRegistry,
  { address, newTab }: ConnectRequest,
  shownId?: string,
): Tab | undefined {
  const open = tabs
    .values()
    .filter((tab) => !tab.closing.signal.aborted)
    .toArray()
  const host = connectionHostKey(address)
  return (
    open.find((tab) => isAt(tab, host)) ??
    (newTab ? undefined : open.find((tab) => (shownId ? tab.id === shownId : tab === activeTab)))
  )
}

/** The session gives up its own attempts, and forgets what people chose for the lost connection. */
async function startAnew({ tabs }: TabRegistry, tab: Tab) {
  await unlessAborted(tab.closing.signal, () => tab.session.service.disconnect())
  tabs.delete(tab.id)
  tabs.set(tab.id, tab)
}

const nothing = () => {}
