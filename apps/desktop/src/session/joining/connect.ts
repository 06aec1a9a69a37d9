import { MOST_MESSAGE_CHARACTERS } from '@brondal/shared/chat/limits.ts'
import { connectionLogHost, connectionLogTarget } from '@brondal/shared/connect/host-port.ts'
import type { ConnectionState, ConnectRequest } from '@brondal/shared/connect/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import type { NativeProtocolClient } from '../../protocol/client.ts'
import type { ConnectError } from '../../protocol/connect-errors.ts'
import { errorMessage } from '../../protocol/errors.ts'
import type { StoredIdentity } from '../../protocol/identity/ts-identity.ts'
import type { SessionCore } from '../core.ts'
import { logSystem, pushConnectServerMessages, pushEvent } from '../event-log/log.ts'
import { handleProtocolDisconnected } from '../leaving/connection-loss.ts'
import { endReconnectSeries, stopAutoReconnect } from '../leaving/reconnect.ts'
import { clearRemoteState } from '../leaving/reset.ts'
import { joiningOf } from '../leaving/running-connect.ts'
import type { ForumHandshakeIdentity, LastConnectParams, SessionModel } from '../model/model.ts'
import { markChannelListFinished } from '../news/channels.ts'
import { noteServerUptime, serverOnlineSince } from '../news/server-properties.ts'
import type { ConnectOptions } from '../session.ts'
import { broadcastState, setFinalState, setState } from '../state.ts'
import { listenTo } from '../staying/client-events.ts'
import { startConnectionKeepalive } from '../staying/keepalive.ts'
import { startTreeRefresh } from '../staying/refresh.ts'
import { waitAtMost } from '../time-limit.ts'
import { rebuildTree } from '../tree/rebuild.ts'
import { isLiteralIpHost, showableAddress } from './address.ts'
import { VoipConnectAbortedError } from './connect-errors.ts'
import { newProtocolClient } from './new-client.ts'
import { finalizeConnectedSession, tellConnected } from './post-connect.ts'
import { buildServerInfo, shouldAskForPrivilegeKey } from './server-info.ts'
import { goAstray, noteWhetherSettled } from './wanted-channel.ts'

const CONNECT_WAIT_CONNECTED_MS = 30_000
const RECONNECT_WAIT_CONNECTED_MS = 10_000
const CHANNEL_LIST_WAIT_MS = 10_000

type ConnectOrder = {
  /** The session's newest order is the only one that may change it. */
  generation: number
  request: ConnectRequest
  identity: StoredIdentity
  forumIdentity: ForumHandshakeIdentity | undefined
  options: ConnectOptions
}

export async function connect(
  session: SessionCore,
  request: ConnectRequest,
  identity: StoredIdentity,
  forumIdentity?: ForumHandshakeIdentity,
  options: ConnectOptions = {},
): Promise<ConnectionState> {
  const { model } = session
  const generation = ++model.connectGeneration
  const joining = joiningOf(session)
  joining.isInFlight = true
  try {
    return await carryOut(session, { generation, request, identity, forumIdentity, options })
  } finally {
    if (model.connectGeneration === generation) joining.isInFlight = false
  }
}

async function carryOut(session: SessionCore, order: ConnectOrder): Promise<ConnectionState> {
  const { model } = session
  if (!order.options.reconnecting) {
    stopAutoReconnect(session)
    await dropConnection(session)
    throwIfConnectSuperseded(model, order)
  }
  const client = openClient(session, order)
  try {
    await joinServer(session, client, order)
  } catch (error) {
    await giveUp(session, client, order, error as ConnectError)
  }
  beginStay(session, client, order)
  await tellConnected(session).catch((error) => {
    console.warn('[connection] onConnected handler failed:', errorMessage(error))
  })
  throwIfConnectSuperseded(model, order)
  void finalizeConnectedSession(session, client, order.request.privilegeKey)
  return model.state
}

function throwIfConnectSuperseded({ connectGeneration }: SessionModel, { generation }: ConnectOrder): void {
  if (connectGeneration !== generation) throw new VoipConnectAbortedError()
}

/** A connect takes the place of the connection that the session has, or tries to get back. */
async function dropConnection(session: SessionCore): Promise<void> {
  const { model } = session
  const old = model.client
  model.client = null
  // The new connect may fail before it has a state of its own.
  if (old || model.state === 'reconnecting') setState(session, 'disconnected')
  // The old server may take a while to say goodbye, and people write to the new one already.
  session.broadcast('connection.stateChanged', 'connecting')
  await old?.disconnect().catch(() => {})
}

function openClient(session: SessionCore, order: ConnectOrder): NativeProtocolClient {
  const { request, identity, forumIdentity, options } = order
  const { model } = session
  clearRemoteState(session)
  const host = connectionLogHost(request.address)
  if (!options.serverNickname && !isLiteralIpHost(host)) {
    logSystem(session, t('connection.resolvingHost', { host }), 'connecting')
  }
  const { forumBadges } = options
  const client = newProtocolClient({ request, identity, forumIdentity, forumBadges })
  model.client = client
  model.connectedAddress = showableAddress(request.address)
  joiningOf(session).forumHandshakeRejected = false
  setState(session, options.reconnecting ? 'reconnecting' : 'connecting')
  logTarget(session, order)
  return client
}

function logTarget(session: SessionCore, { request, options }: ConnectOrder): void {
  const { serverNickname } = options
  const target = connectionLogTarget(request.address)
  const host = serverNickname ? `${serverNickname} → ${target}` : target
  logSystem(session, t('log.connectingTo', { host }), 'connecting')
  console.info(`[protocol] connect target ${target} (input=${session.model.connectedAddress.trim()})`)
}

/** Resolves once the server has let us in and told its channels. */
async function joinServer(
  session: SessionCore,
  client: NativeProtocolClient,
  order: ConnectOrder,
): Promise<void> {
  const { model } = session
  const joining = joiningOf(session)
  const failure = Promise.withResolvers<never>()
  // It may fail at a moment when nobody waits, or long after.
  failure.promise.catch(() => {})
  const channelList = Promise.withResolvers<void>()
  const current = { withForumIdentity: !!order.forumIdentity, failure, channelList }
  joining.current = current
  client.on('disconnected', (error) => {
    handleProtocolDisconnected(session, client, error)
    failure.reject(error ?? new Failure('connectFailure.hungUp'))
  })
  listenTo(session, client)

  const unlessFailed = <Result>(work: Promise<Result>) => Promise.race([work, failure.promise])
  try {
    await unlessFailed(client.connect())
    await unlessFailed(waitConnected(client, order.options))
    if (!model.channelsInitialized) {
      await unlessFailed(waitAtMost(CHANNEL_LIST_WAIT_MS, channelList.promise))
    }
  } finally {
    if (joining.current === current) joining.current = undefined
  }
  throwIfConnectSuperseded(model, order)
  if (model.client !== client) throw new VoipConnectAbortedError()
}

async function waitConnected(client: NativeProtocolClient, { reconnecting }: ConnectOptions): Promise<void> {
  const limitMs = reconnecting ? RECONNECT_WAIT_CONNECTED_MS : CONNECT_WAIT_CONNECTED_MS
  const tooLate = new AbortController()
  const timer = setTimeout(() => tooLate.abort(new Failure('connectFailure.timeout')), limitMs)
  await client.waitConnected(tooLate.signal).finally(() => clearTimeout(timer))
}

/** Always throws. When another order owns the session by now, it leaves everything to that. */
async function giveUp(
  session: SessionCore,
  client: NativeProtocolClient,
  { generation, options: { reconnecting } }: ConnectOrder,
  error: ConnectError,
): Promise<never> {
  const { model } = session
  const isForumRejected = !!error.forumHandshakeRejected
  if (model.client === client) model.client = null
  await client.disconnect().catch(() => {})
  if (model.connectGeneration !== generation) throw error
  clearRemoteState(session)
  joiningOf(session).forumHandshakeRejected = isForumRejected
  if (reconnecting) setState(session, 'reconnecting')
  else setFinalState(session, 'error')
  const level = reconnecting || isForumRejected ? 'warn' : 'error'
  pushEvent(session, t('connection.failed', { reason: error.message }), level, 'disconnect')
  throw error
}

function beginStay(session: SessionCore, client: NativeProtocolClient, asked: ConnectOrder): void {
  const { model, broadcast } = session
  const isAnother = isAnotherServer(model, asked)
  const order = isAnother ? asNewcomer(asked) : asked
  const { request, options } = order
  model.ownChannelId = client.channelID()
  if (!model.channelsInitialized) markChannelListFinished(session)
  model.state = 'connected'
  model.lastConnectParams = toReconnectWith(order)
  noteWhetherSettled(session)
  endReconnectSeries(session)
  startConnectionKeepalive(session)

  noteServerUptime(session, model.serverProperties.virtualserver_uptime)
  const serverInfo = buildServerInfo(model, serverOnlineSince(session), options.serverNickname)
  model.serverInfo = serverInfo
  if (isAnother) goAstray(session, t('connection.anotherServer'))
  // The tab may have shown another server until now.
  broadcast('connection.serverInfoChanged', serverInfo)
  rebuildTree(session)
  model.selectedNodeId = 'server-root'
  pushConnectServerMessages(session, model.serverProperties, serverInfo.name)
  const { nickname = request.nickname } = model.clientMap.get(client.clientID()) ?? {}
  if (withoutBlanks(nickname) !== withoutBlanks(request.nickname))
    pushEvent(session, t('connection.otherNickname', { nickname, wanted: request.nickname }), 'warn')
  // Whoever comes back by themselves has read it, and was asked before.
  if (!options.reconnecting) showHostMessage(session, serverInfo.name)
  if (!options.reconnecting && shouldAskForPrivilegeKey(model.serverProperties, request.privilegeKey)) {
    broadcast('connection.privilegeKeyRequested', { serverName: serverInfo.name })
  }
  broadcastState(session)
  startTreeRefresh(session)
}

/** Servers leave out some of them. */
const withoutBlanks = (nickname: string) => nickname.replace(/[\s\x85\u115f\u1160\u2800\u3164\uffa0]/g, '')

/** A server is known by its own id, if it tells that. */
function isAnotherServer(
  { serverProperties }: SessionModel,
  { request: { serverId } }: ConnectOrder,
): boolean {
  const { virtualserver_unique_identifier: answering } = serverProperties
  return !!serverId && !!answering && serverId !== answering
}

/** Channels and their passwords mean something else there. */
const asNewcomer = ({ request, options, ...order }: ConnectOrder): ConnectOrder => ({
  ...order,
  request: { ...request, defaultChannel: undefined, channelPassword: undefined, serverId: undefined },
  options: { ...options, reconnecting: false, channelName: undefined, channelPasswords: undefined },
})

const SHOWN_AS_DIALOG = '2'

function showHostMessage({ model, broadcast }: SessionCore, serverName: string): void {
  const { virtualserver_hostmessage_mode: mode, virtualserver_hostmessage = '' } = model.serverProperties
  const message = virtualserver_hostmessage.trim().slice(0, MOST_MESSAGE_CHARACTERS)
  if (mode === SHOWN_AS_DIALOG && message)
    broadcast('connection.hostMessageReceived', { serverName, message })
}

function toReconnectWith({ request, identity, forumIdentity, options }: ConnectOrder): LastConnectParams {
  const { serverNickname, forumBadges, channelName, channelPasswords, renew } = options
  return {
    request,
    identity,
    forumIdentity,
    serverNickname,
    forumBadges,
    channelName,
    channelPasswords,
    renew,
  }
}
