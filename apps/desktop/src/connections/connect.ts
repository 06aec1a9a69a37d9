import { connectionHostKey } from '@brondal/shared/connect/host-port.ts'
import type { ConnectionState, ConnectRequest } from '@brondal/shared/connect/records.ts'
import { errorKey } from '@brondal/shared/errors/error-text.ts'
import { withoutPin } from '../application/pinned-tab.ts'
import { t } from '../i18n/app-locale.ts'
import type { ConnectError } from '../protocol/connect-errors.ts'
import { errorMessage } from '../protocol/errors.ts'
import type { StoredIdentity } from '../protocol/identity/ts-identity.ts'
import { knock } from '../protocol/knock.ts'
import { unlessAborted } from '../protocol/unless-aborted.ts'
import { joinChannel } from '../server/channels/join.ts'
import { setOwnNickname } from '../server/own-client/own-client.ts'
import { mustBeAddress } from '../session/joining/address.ts'
import { VoipConnectAbortedError } from '../session/joining/connect-errors.ts'
import { enterNamedChannel } from '../session/joining/wanted-channel.ts'
import type { ServerTabs } from '../session/server-tabs.ts'
import type { ConnectOptions } from '../session/session.ts'
import { warnOfBadServer } from '../voip-blacklist/warning.ts'
import { renewAccount, showAccount } from './account.ts'
import type { RegistryCore, Tab } from './core.ts'
import { connectByNickname, findServerAgain, type LocatedRequest } from './server-nickname.ts'
import { isAt, isCalled, isThereAs } from './whereabouts.ts'

export function createConnect({
  tabs,
  broadcast,
  identities,
  forum,
  serverNicknames,
  voipBlacklist,
  service,
}: RegistryCore): Pick<ServerTabs, 'connect'> {
  /** Within a tab, connects follow one another. No server holds up the other tabs. */
  async function connectInTurn(request: AskedConnect, shownId?: string): Promise<ConnectionState> {
    mustBeAddress(request.address)
    const identity = request.identityId ? identities.get(request.identityId) : identities.getActive()
    const known = findTabFor(request, shownId)
    const tab = known ?? service.openTab()
    const run = () => runConnect(tab, request, identity, !known)
    const connected = tab.connecting ? tab.connecting.ended.then(run) : run()
    const connecting = { host: connectionHostKey(request.address), ended: connected.then(nothing, nothing) }
    tab.connecting = connecting
    return connected.finally(() => {
      if (tab.connecting === connecting) tab.connecting = undefined
    })
  }

  async function runConnect(
    tab: Tab,
    asked: AskedConnect,
    identity: StoredIdentity,
    isNewTab: boolean,
  ): Promise<ConnectionState> {
    const { givenUp, ...request } = asked
    if (tab.closing.signal.aborted || givenUp?.aborted) return 'disconnected'
    // The connect before this one has failed, and its new tab has gone with it.
    if (!tabs.has(tab.id)) return service.connect(asked, tab.id)
    if (isThereAs(tab.session, request)) return showAgain(tab, request)
    const giveUp = () => void service.disconnect({ connectionId: tab.id })
    givenUp?.addEventListener('abort', giveUp)
    const staying = new AbortController()
    const signal = AbortSignal.any([tab.closing.signal, staying.signal])
    try {
      if (tab.session.model.state === 'reconnecting') await startAnew(tab)
      if (tab.session.model.state === 'connected') tab.staying = staying
      tabs.active = tab
      service.emitConnectionsChanged()
      service.onAudioStateChanged.tell()
      const enter = (located: LocatedRequest) => enterServer(tab, located, identity, signal)
      const state = await unlessAborted(signal, () =>
        connectByNickname(serverNicknames, tab.session, request, enter),
      )
      // What a bookmark names counts there alone: nobody appears elsewhere as somebody whom only a few know. A full disk
      // keeps nobody from a server: the choice then holds until the application ends.
      if (request.identityId && givenUp) identities.setActive(identity.id).catch(nothing)
      return state
    } catch (error) {
      // Whoever stays on another server is not on this one.
      if (tab.closing.signal.aborted || staying.signal.aborted) return 'disconnected'
      // Something newer owns the session, and reports for itself.
      if (error instanceof VoipConnectAbortedError) return tab.session.model.state
      // A connect can fail before the session has begun it: the windows still believe in it.
      if (isNewTab) service.removeTab(tab)
      else tab.session.service.broadcastState()
      // People were warned of the server, and would rather not.
      if (errorKey(error) === 'voip.connectionRejected') return 'disconnected'
      throw error
    } finally {
      givenUp?.removeEventListener('abort', giveUp)
      tab.staying = undefined
      service.onAudioStateChanged.tell()
    }
  }

  /** Nobody leaves a server to come back as they are. */
  async function showAgain(tab: Tab, { nickname, defaultChannel, channelPassword }: ConnectRequest) {
    if (tab !== tabs.active) service.activateTab(tab)
    if (!isCalled(tab.session, nickname)) {
      await setOwnNickname(tab.session, nickname).catch((error) =>
        tab.session.service.pushEvent(errorMessage(error), 'error'),
      )
    }
    await enterNamedChannel(tab.session, defaultChannel, ({ id }) =>
      joinChannel(tab.session, `ch-${id}`, channelPassword),
    )
    return tab.session.model.state
  }

  /** A server never fills two tabs. */
  function findTabFor({ address, newTab }: ConnectRequest, shownId?: string): Tab | undefined {
    const open = tabs
      .values()
      .filter((tab) => !tab.closing.signal.aborted)
      .toArray()
    const host = connectionHostKey(address)
    return (
      open.find((tab) => isAt(tab, host)) ??
      (newTab ? undefined : open.find((tab) => (shownId ? tab.id === shownId : tab === tabs.active)))
    )
  }

  /** The session gives up its own attempts, and forgets what people chose for the lost connection. */
  async function startAnew(tab: Tab) {
    await unlessAborted(tab.closing.signal, () => tab.session.service.disconnect())
    tabs.delete(tab.id)
    tabs.set(tab.id, tab)
  }

  function showConnecting({ id }: Tab) {
    broadcast('connection.stateChanged', { connectionId: id, state: 'connecting' })
  }

  async function enterServer(
    tab: Tab,
    request: LocatedRequest,
    identity: StoredIdentity,
    signal: AbortSignal,
  ) {
    signal.throwIfAborted()
    showConnecting(tab)
    await unlessAborted(signal, () => warnOfBadServer(voipBlacklist, tab.session, request.address))
    // A slip of the finger costs nobody the server that they are on.
    if (tab.staying) await knock(request.address, signal)
    const who: Visitor = { identity, isAccount: !!request.useForumIdentity }
    for (;;) {
      showConnecting(tab)
      try {
        return await connectAs(tab, request, who, signal)
      } catch (error) {
        const { forumHandshakeRejected, requiredSecurityLevel } = error as ConnectError
        if (who.isAccount && forumHandshakeRejected) {
          const reason = t('forumRefusal.plain')
          tab.session.service.pushEvent(t('forum.goingOnAs', { reason }), 'warn', 'connecting')
          who.isAccount = false
        } else if (requiredSecurityLevel && !who.hasImproved) {
          showConnecting(tab)
          who.identity = await raiseSecurityLevel(tab, who.identity, requiredSecurityLevel, signal)
          who.hasImproved = true
        } else throw error
      }
    }
  }

  async function connectAs(
    tab: Tab,
    located: LocatedRequest,
    { identity, isAccount }: Visitor,
    signal: AbortSignal,
  ) {
    const { session } = tab
    const { serverNickname, ...request } = located
    const { forumIdentity, forumBadges } = await unlessAborted(signal, () => showAccount(forum, isAccount))
    const renew: ConnectOptions['renew'] = async (last) => ({
      ...last,
      ...(await renewAccount(forum, session, last)),
      ...(await findServerAgain(serverNicknames, last)),
    })
    tab.staying = undefined
    return unlessAborted(signal, () =>
      session.service.connect(request, identity, forumIdentity, { serverNickname, forumBadges, renew }),
    )
  }

  async function raiseSecurityLevel(
    tab: Tab,
    { id, securityLevel }: StoredIdentity,
    wantedLevel: number,
    signal: AbortSignal,
  ) {
    const { service: session } = tab.session
    session.logSystem(t('connection.raisingLevel', { wantedLevel, securityLevel }), 'connecting')
    const improved = await unlessAborted(signal, () => identities.improveSecurityLevel(id, wantedLevel))
    session.logSystem(t('connection.levelRaised', { securityLevel: improved.securityLevel }), 'connecting')
    return improved
  }

  return {
    // What the connection does later belongs to its tab, and not to the window that asked for it.
    connect: (request, connectionId) => withoutPin(() => connectInTurn(request, connectionId)),
  }
}

/** Whoever has asked for a connect in the connect window may give it up there until it has ended. */
export type AskedConnect = ConnectRequest & { givenUp?: AbortSignal }

/** Who people are on a server. Where their account is refused, they go on as their identity. */
type Visitor = { identity: StoredIdentity; isAccount: boolean; hasImproved?: boolean }

const nothing = () => {}
