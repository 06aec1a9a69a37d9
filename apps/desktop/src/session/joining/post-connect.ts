import { resolveProtocolClientVersion } from '../../application/build-stamp.ts'
import type { NativeProtocolClient } from '../../protocol/client.ts'
import { errorMessage } from '../../protocol/errors.ts'
import { clientPlatform } from '../../protocol/handshake.ts'
import type { SessionCore } from '../core.ts'
import { pushFailure } from '../event-log/log.ts'
import type { Session } from '../session.ts'
import { allowProtocolSounds } from '../sounds/emit.ts'
import { broadcastState } from '../state.ts'
import { arrivalOf, waitForEnterViewSettle } from '../staying/arrivals.ts'
import { resolveMissingClientChannels } from '../staying/missing-channels.ts'
import { refreshServerVariables } from '../staying/refresh.ts'
import { subscribeAllChannels } from '../staying/subscriptions.ts'
import { requestTreeRebuild } from '../tree/rebuild.ts'
import { enterWantedChannel } from './wanted-channel.ts'

/** What a new connection still has to do while people already see the server. */
export async function finalizeConnectedSession(
  session: SessionCore,
  client: NativeProtocolClient,
  privilegeKey = '',
): Promise<void> {
  const steps = [
    () => privilegeKey.trim() && useKey(session, client, privilegeKey.trim()),
    () => enterWantedChannel(session, client),
    () => bootstrapVisibleClients(session, client),
    () => introduceClient(client),
    () => tellConnectedAgain(session),
    () => resolveMissingClientChannels(session),
    () => broadcastState(session),
    () => refreshServerVariables(session),
  ]
  try {
    for (const step of steps) if (isCurrent(session, client)) await step()
  } catch (error) {
    console.warn('[protocol] post-connect finalize failed:', errorMessage(error))
  }
  if (isCurrent(session, client)) allowProtocolSounds(session)
}

const isCurrent = ({ model }: Session, client: NativeProtocolClient) =>
  model.client === client && model.state === 'connected'

/** Subscribes to all channels. Everybody in them then enters the view, one after the other. */
async function bootstrapVisibleClients(session: SessionCore, client: NativeProtocolClient): Promise<void> {
  const { model } = session
  const arrival = arrivalOf(session)
  await subscribeAndSettle(session, client)
  if (isCurrent(session, client) && arrival.subscribedChannels === 0) {
    console.warn('[roster] no notifychannelsubscribed after subscribeall — retrying once')
    await subscribeAndSettle(session, client)
  }
  if (!isCurrent(session, client)) return
  model.ownChannelId = client.channelID() || model.ownChannelId
  requestTreeRebuild(session)
  console.info(
    `[roster] bootstrap: ${model.clientMap.size} clients (${model.musicClientIds.size} bots), ` +
      `${arrival.subscribedChannels} channels subscribed, ${arrival.enterViews} enter-views, ${model.channelMap.size} channels`,
  )
}

async function subscribeAndSettle(session: SessionCore, client: NativeProtocolClient): Promise<void> {
  arrivalOf(session).lastEnterViewAt = performance.now()
  await subscribeAllChannels(session, client)
  if (isCurrent(session, client)) await waitForEnterViewSettle(session)
}

async function useKey(
  session: SessionCore,
  client: NativeProtocolClient,
  privilegeKey: string,
): Promise<void> {
  const { model } = session
  try {
    await client.execCommand('tokenuse', { token: privilegeKey })
  } catch (error) {
    // The next connect tries it again.
    if (!isCurrent(session, client)) return
    pushFailure(session, 'connection.privilegeKeyFailed', error, 'warn')
  }
  // It works only once.
  const last = model.lastConnectParams
  if (last) model.lastConnectParams = { ...last, request: { ...last.request, privilegeKey: undefined } }
}

async function introduceClient(client: NativeProtocolClient): Promise<void> {
  const values = { client_version: resolveProtocolClientVersion(), client_platform: clientPlatform() }
  try {
    await client.execCommand('clientupdate', values)
  } catch (error) {
    console.warn('[protocol] clientupdate failed:', errorMessage(error))
  }
}

async function tellConnectedAgain(session: SessionCore): Promise<void> {
  try {
    await tellConnected(session)
  } catch (error) {
    console.warn('[connection] post-subscribe audio sync failed:', errorMessage(error))
  }
}

/** People see the server from now on. */
export async function tellConnected({ followers, tab }: SessionCore): Promise<void> {
  followers.tell('connected')
  await tab.connected.tell()
}
