/*
 * Takes the session from a connect request to a joined server, or to a clean failure. runConnect
 * drops the old connection, opens a client, waits in joinServer until the server is ready, and
 * then enterServer fills the model and tells the windows. Each connect gets a number from
 * model.connectGeneration, and a step that follows a wait checks it before touching the session.
 * Other parts reach a running connect through the joining record, to fail it or to report the end
 * of the channel list.
 */
import { connectionLogHost, connectionLogTarget } from '@brondal/shared/connect/host-port.ts'
import type { ConnectRequest } from '@brondal/shared/connect/records.ts'
import { t } from '../i18n/app-locale.ts'
import { Failure } from '../i18n/failure.ts'
import type { NativeProtocolClient } from '../protocol/client.ts'
import type { ConnectError } from '../protocol/connect-errors.ts'
import { errorMessage } from '../protocol/errors.ts'
import type { StoredIdentity } from '../protocol/identity/ts-identity.ts'
import { isLiteralIpHost, showableAddress } from './address.ts'
import { VoipConnectAbortedError } from './connect-errors.ts'
import type { SessionCore, SessionPart } from './core.ts'
import type { ForumHandshakeIdentity } from './model.ts'
import { newProtocolClient } from './new-client.ts'
import { buildServerInfo, shouldAskForPrivilegeKey } from './server-info.ts'
import type { ConnectOptions } from './session.ts'
import { waitAtMost } from './time-limit.ts'

const CONNECT_WAIT_CONNECTED_MS = 30_000
const RECONNECT_WAIT_CONNECTED_MS = 10_000
const CHANNEL_LIST_WAIT_MS = 10_000

/**
 * All that one connect needs from start to end. It is handed from step to step, so a later connect
 * cannot change it.
 */
type ConnectOrder = {
  /** The session's newest order is the only one that may change it. */
  generation: number
  request: ConnectRequest
  identity: StoredIdentity
  forumIdentity: ForumHandshakeIdentity | undefined
  options: ConnectOptions
}

/** What a connect waits for while its protocol client is at work. */
type Joining = {
  withForumIdentity: boolean
  /**
   * Can only reject. It is raced against each wait, so one call to reject ends whichever wait is
   * running.
   */
  failure: PromiseWithResolvers<never>
  channelList: PromiseWithResolvers<void>
}

export function createConnect({ model, broadcast, service }: SessionCore) {
  let connectInFlight = false
  // Set only while joinServer waits. At other times failConnect and noteChannelListFinished do
  // nothing.
  let joining: Joining | undefined
  let forumHandshakeRejected = false

  function throwIfConnectSuperseded({ generation }: ConnectOrder) {
    if (model.connectGeneration !== generation) throw new VoipConnectAbortedError()
  }

  async function runConnect(order: ConnectOrder) {
    // A reconnect is part of the series that would be stopped here, so it skips this.
    if (!order.options.reconnecting) {
      service.stopAutoReconnect()
      await dropConnection()
      throwIfConnectSuperseded(order)
    }
    const client = openClient(order)
    try {
      await joinServer(client, order)
    } catch (error) {
      // This always throws, so the lines below run only after a successful join.
      await giveUp(client, order, error as ConnectError)
    }
    enterServer(client, order)
    // A handler that fails is logged and does not undo the connection.
    await service.emitConnected().catch((error) => {
      console.warn('[connection] onConnected handler failed:', errorMessage(error))
    })
    throwIfConnectSuperseded(order)
    // Not awaited: the caller gets its answer while this still runs.
    void service.finalizeConnectedSession(client, order.request.privilegeKey)
    return model.state
  }

  /** A connect takes the place of the connection that the session has, or tries to get back. */
  async function dropConnection() {
    const old = model.client
    // Cleared before the old client is closed, so its last events no longer count as the
    // session's.
    model.client = null
    // The new connect may fail before it has a state of its own.
    if (old || model.state === 'reconnecting') service.setState('disconnected')
    await old?.disconnect().catch(() => {})
  }

  function openClient({ request, identity, forumIdentity, options }: ConnectOrder): NativeProtocolClient {
    service.clearRemoteState()
    const host = connectionLogHost(request.address)
    if (!options.serverNickname && !isLiteralIpHost(host)) {
      service.logSystem(t('connection.resolvingHost', { host }), 'connecting')
    }

    // The logger gets a function because the client does not exist yet. It must not be called
    // before the next statement is done.
    const logger = service.protocolLogger(() => client)
    const client: NativeProtocolClient = newProtocolClient(
      { request, identity, forumIdentity, forumBadges: options.forumBadges },
      logger,
    )
    // Has to be set before listenTo, whose handlers drop events of any client that is not the
    // model's.
    model.client = client
    model.connectedAddress = showableAddress(request.address)
    forumHandshakeRejected = false
    service.setState(options.reconnecting ? 'reconnecting' : 'connecting')
    logTarget(request.address, options)
    return client
  }

  function logTarget(address: string, { serverNickname }: ConnectOptions) {
    const target = connectionLogTarget(address)
    const host = serverNickname ? `${serverNickname} → ${target}` : target
    service.logSystem(t('log.connectingTo', { host }), 'connecting')
    console.info(`[protocol] connect target ${target} (input=${model.connectedAddress.trim()})`)
  }

  /** Resolves once the server has let us in and told its channels. */
  async function joinServer(client: NativeProtocolClient, order: ConnectOrder) {
    const { forumIdentity, options } = order
    const failure = Promise.withResolvers<never>()
    // It may fail at a moment when nobody waits, or long after.
    failure.promise.catch(() => {})
    // Made before the client connects, so a channel list that ends early is not missed: the
    // promise is then already resolved when its turn comes.
    const channelList = Promise.withResolvers<void>()
    const current = { withForumIdentity: !!forumIdentity, failure, channelList }
    joining = current
    client.on('disconnected', (error) => {
      // The session deals with the loss first, and then the waiting steps are told to stop.
      service.handleProtocolDisconnected(client, error)
      failure.reject(error ?? new Failure('connectFailure.hungUp'))
    })
    service.listenTo(client)

    const unlessFailed = <Result>(work: Promise<Result>) => Promise.race([work, failure.promise])
    try {
      await unlessFailed(client.connect())
      await unlessFailed(waitConnected(client, options))
      // The list may have been completed during the waits above.
      if (!model.channelsInitialized) {
        await unlessFailed(waitAtMost(CHANNEL_LIST_WAIT_MS, channelList.promise))
      }
    } finally {
      // A newer connect may have put its own record here, and that one must stay.
      if (joining === current) joining = undefined
    }
    // The waits can end well although another order or client has taken over in the meantime.
    throwIfConnectSuperseded(order)
    if (model.client !== client) throw new VoipConnectAbortedError()
  }

  async function waitConnected(client: NativeProtocolClient, { reconnecting }: ConnectOptions) {
    const limitMs = reconnecting ? RECONNECT_WAIT_CONNECTED_MS : CONNECT_WAIT_CONNECTED_MS
    const tooLate = new AbortController()
    const timer = setTimeout(() => tooLate.abort(new Failure('connectFailure.timeout')), limitMs)
    // The timer is cleared on success and on failure alike. Otherwise it would keep running for up
    // to 30 seconds.
    await client.waitConnected(tooLate.signal).finally(() => clearTimeout(timer))
  }

  /** Always throws. When another order owns the session by now, it leaves everything to that. */
  async function giveUp(client: NativeProtocolClient, order: ConnectOrder, error: ConnectError) {
    // Leaves a client alone that a newer connect has already put in place.
    if (model.client === client) model.client = null
    await client.disconnect().catch(() => {})
    // Checked again after the wait for disconnect, because a newer order may have begun during it.
    // From here on the session's state is changed.
    if (model.connectGeneration !== order.generation) throw error
    service.clearRemoteState()
    forumHandshakeRejected = !!error.forumHandshakeRejected
    const { reconnecting } = order.options
    // The state stays at reconnecting, so a failed attempt does not look like the end of the
    // series.
    if (reconnecting) service.setState('reconnecting')
    else service.setFinalState('error')
    const level = reconnecting || forumHandshakeRejected ? 'warn' : 'error'
    service.pushEvent(t('connection.failed', { reason: error.message }), level, 'disconnect')
    throw error
  }

  function enterServer(client: NativeProtocolClient, order: ConnectOrder) {
    const { request, options } = order
    // Set before toReconnectWith, which ties the channel password to this channel.
    model.ownChannelId = client.channelID()
    if (!model.channelsInitialized) service.markChannelListFinished()
    // Set without telling anybody yet. broadcastState follows below, when the server info and the
    // tree fit the new state.
    model.state = 'connected'
    model.lastConnectParams = toReconnectWith(order)
    service.endReconnectSeries()
    service.startConnectionKeepalive()

    // Comes before serverOnlineSince is asked, so that the server info is built after the uptime
    // is noted.
    service.noteServerUptime(model.serverProperties.virtualserver_uptime)
    const serverInfo = buildServerInfo(model, service.serverOnlineSince(), options.serverNickname)
    model.serverInfo = serverInfo
    // The tab may have shown another server until now.
    broadcast('connection.serverInfoChanged', serverInfo)
    service.rebuildTree()
    service.selectNode('server-root')
    service.pushConnectServerMessages(model.serverProperties, serverInfo.name)
    // Whoever comes back by themselves was asked before.
    if (!options.reconnecting && shouldAskForPrivilegeKey(model.serverProperties, request.privilegeKey)) {
      broadcast('connection.privilegeKeyRequested', { serverName: serverInfo.name })
    }
    service.broadcastState()
    service.startTreeRefresh()
  }

  // What a later reconnect starts from. The channel password is kept together with the channel we
  // are in now, and left out when none was given.
  function toReconnectWith({ request, identity, forumIdentity, options }: ConnectOrder) {
    const { serverNickname, forumBadges, renew } = options
    const { channelPassword: password } = request
    return {
      request,
      identity,
      forumIdentity,
      serverNickname,
      forumBadges,
      channelPassword: password ? { channelId: model.ownChannelId ?? 0n, password } : undefined,
      renew,
    }
  }

  return {
    async connect(request, identity, forumIdentity, options = {}) {
      // Raising the number makes every earlier connect outdated at once. If one runs as 5 and
      // another starts as 6, the first finds 6 at its next check and gives up.
      const generation = ++model.connectGeneration
      connectInFlight = true
      try {
        return await runConnect({ generation, request, identity, forumIdentity, options })
      } finally {
        // An outdated connect that ends late must not clear the flag of the one that replaced it.
        if (model.connectGeneration === generation) connectInFlight = false
      }
    },
    isConnectInFlight: () => connectInFlight,

    // Ends a connect in any phase. The new number stops it at its next check, and the rejection
    // wakes it if it is waiting in joinServer; giveUp then closes its client and leaves the
    // session's state alone.
    cancelConnect() {
      model.connectGeneration += 1
      connectInFlight = false
      joining?.failure.reject(new Failure('disconnect.notice.disconnectedLog'))
    },
    failConnect: (error) => joining?.failure.reject(error),
    noteChannelListFinished: () => joining?.channelList.resolve(),

    isConnectingWithForum: () => !!joining?.withForumIdentity,
    // Tells of the latest attempt: openClient clears it and giveUp sets it.
    wasForumHandshakeRejected: () => forumHandshakeRejected,
  } satisfies SessionPart
}
