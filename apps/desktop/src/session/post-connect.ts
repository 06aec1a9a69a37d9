import { resolveProtocolClientVersion } from '../application/build-stamp.ts'
import type { NativeProtocolClient } from '../protocol/client.ts'
import { errorMessage } from '../protocol/errors.ts'
import { clientPlatform } from '../protocol/handshake.ts'
import { normalizeNotifyRows } from '../protocol/rows.ts'
import { parseBigIntId } from '../protocol/values.ts'
import type { SessionCore, SessionPart } from './core.ts'

const QUIET_MS = 800
const LONGEST_SETTLE_MS = 8_000

/** What a new connection still has to do while people already see the server. */
export function createPostConnect({ model, service }: SessionCore) {
  let subscribedChannels = 0
  let enterViews = 0
  let lastEnterViewAt = 0
  let endSettling = () => {}

  const isCurrent = (client: NativeProtocolClient) => model.client === client && model.state === 'connected'

  /** Subscribes to all channels. Everybody in them then enters the view, one after the other. */
  async function bootstrapVisibleClients(client: NativeProtocolClient) {
    await subscribeAndSettle(client)
    if (isCurrent(client) && subscribedChannels === 0) {
      console.warn('[roster] no notifychannelsubscribed after subscribeall — retrying once')
      await subscribeAndSettle(client)
    }
    if (!isCurrent(client)) return
    model.ownChannelId = client.channelID() || model.ownChannelId
    service.requestTreeRebuild()
    console.info(
      `[roster] bootstrap: ${model.clientMap.size} clients (${model.musicClientIds.size} bots), ` +
        `${subscribedChannels} channels subscribed, ${enterViews} enter-views, ${model.channelMap.size} channels`,
    )
  }

  async function subscribeAndSettle(client: NativeProtocolClient) {
    lastEnterViewAt = Date.now()
    await service.subscribeAllChannels(client)
    if (isCurrent(client)) await waitForEnterViewSettle(QUIET_MS, LONGEST_SETTLE_MS)
  }

  /** Resolves once nobody has entered the view for a while. */
  function waitForEnterViewSettle(quietMs: number, maxMs: number): Promise<void> {
    const startedAt = Date.now()
    const { promise, resolve } = Promise.withResolvers<void>()
    let timer: NodeJS.Timeout | undefined
    const check = () => {
      const restMs = Math.min(lastEnterViewAt + quietMs, startedAt + maxMs) - Date.now()
      if (restMs <= 0) resolve()
      else timer = setTimeout(check, restMs)
    }
    endSettling = () => {
      clearTimeout(timer)
      resolve()
    }
    check()
    return promise
  }

  async function useKey(client: NativeProtocolClient, privilegeKey: string) {
    try {
      await client.execCommand('tokenuse', { token: privilegeKey })
    } catch (error) {
      // The next connect tries it again.
      if (!isCurrent(client)) return
      service.pushFailure('connection.privilegeKeyFailed', error, 'warn')
    }
    // It works only once.
    const last = model.lastConnectParams
    if (last) model.lastConnectParams = { ...last, request: { ...last.request, privilegeKey: undefined } }
  }

  async function introduceClient(client: NativeProtocolClient) {
    const values = { client_version: resolveProtocolClientVersion(), client_platform: clientPlatform() }
    try {
      await client.execCommand('clientupdate', values)
    } catch (error) {
      console.warn('[protocol] clientupdate failed:', errorMessage(error))
    }
  }

  async function tellConnectedAgain() {
    try {
      await service.emitConnected()
    } catch (error) {
      console.warn('[connection] post-subscribe audio sync failed:', errorMessage(error))
    }
  }

  return {
    async finalizeConnectedSession(client, privilegeKey = '') {
      const steps = [
        () => privilegeKey.trim() && useKey(client, privilegeKey.trim()),
        () => bootstrapVisibleClients(client),
        () => introduceClient(client),
        tellConnectedAgain,
        () => service.resolveMissingClientChannels(),
        () => service.broadcastState(),
        () => service.refreshServerVariables(),
      ]
      try {
        for (const step of steps) if (isCurrent(client)) await step()
      } catch (error) {
        console.warn('[protocol] post-connect finalize failed:', errorMessage(error))
      }
      if (isCurrent(client)) service.allowProtocolSounds(true)
    },

    handleChannelSubscribed(value) {
      subscribedChannels += normalizeNotifyRows(value).filter(({ cid }) => parseBigIntId(cid) > 0n).length
    },
    noteClientEnterRow() {
      enterViews += 1
      lastEnterViewAt = Date.now()
    },

    reset() {
      endSettling()
      subscribedChannels = 0
      enterViews = 0
    },
  } satisfies SessionPart
}
