import { t } from '../../i18n/app-locale.ts'
import type { NativeProtocolClient } from '../../protocol/client.ts'
import { type ClientEnterInfo, readClientEnter } from '../../protocol/client-events.ts'
import { errorMessage, isCommandTimeoutError } from '../../protocol/errors.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import type { ClientEntry } from '../model.ts'
import type { RefreshOperations } from '../operations.ts'
import type { Resettable, Session } from '../session.ts'

const FIRST_REFRESH_MS = 3_000
const REFRESH_EVERY_MS = 20_000

export function createRefresh({ model, broadcast, service }: Session): RefreshOperations & Resettable {
  let firstRun: NodeJS.Timeout | undefined
  let interval: NodeJS.Timeout | undefined
  let refreshing: NativeProtocolClient | undefined
  /** People in channels that we do not subscribe to. They come and go without a word: only the list tells. */
  const outOfView = new Set<number>()

  function stopTreeRefresh(): void {
    clearTimeout(firstRun)
    clearInterval(interval)
  }

  async function runRefresh(): Promise<void> {
    const { client } = model
    if (!client || client === refreshing || model.state !== 'connected' || !model.channelsInitialized) return
    refreshing = client
    tickServerUptimeDisplay()
    try {
      await service.refreshTree()
      service.clearClientListTimeoutStreak()
    } catch (error) {
      if (model.client !== client) return
      if (isCommandTimeoutError(error)) service.noteControlCommandTimeout('clientlist')
      service.pushFailure('connection.refreshFailed', error, 'warn')
    } finally {
      if (refreshing === client) refreshing = undefined
    }
  }

  function tickServerUptimeDisplay(): void {
    const onlineSince = service.serverOnlineSince()
    if (!model.serverInfo || model.serverInfo.onlineSince === onlineSince) return
    model.serverInfo = { ...model.serverInfo, onlineSince }
    broadcast('connection.serverInfoChanged', model.serverInfo)
  }

  function takeOverList(clients: ClientEnterInfo[], before: Map<number, ClientEntry>): void {
    for (const info of clients) {
      // What the server has told of somebody since it wrote the list is newer.
      if (model.clientMap.get(info.id) !== before.get(info.id)) continue
      if (!before.has(info.id)) outOfView.add(info.id)
      service.storeListedClient(info)
    }
    const listed = new Set(clients.map(({ id }) => id))
    for (const id of outOfView.difference(listed)) {
      outOfView.delete(id)
      service.removeClientEntry({ clid: String(id) })
    }
  }

  return {
    startTreeRefresh() {
      stopTreeRefresh()
      firstRun = setTimeout(runRefresh, FIRST_REFRESH_MS)
      interval = setInterval(runRefresh, REFRESH_EVERY_MS)
    },

    async refreshTree() {
      const { client } = model
      if (!client || !model.channelsInitialized) return
      const before = new Map(model.clientMap)
      const clients = await listClientsVerbatim(client)
      if (model.client !== client) return
      takeOverList(clients, before)
      await service.resolveMissingClientChannels()
      if (model.client !== client) return
      service.rebuildTree()
      if (!model.serverInfo) return
      const counts = { currentClients: model.clientMap.size, channelCount: model.channelMap.size }
      model.serverInfo = { ...model.serverInfo, ...counts }
    },

    async refreshServerVariables() {
      const { client } = model
      if (model.state !== 'connected') return
      const notifications = ['notifyserverupdated', 'notifyserveredited']
      try {
        const rows = await service.execCommandCollectingNotifies('servergetvariables', notifications, 8_000)
        const properties: NotifyRow = Object.assign({}, ...rows)
        if (model.client !== client || !Object.keys(properties).length) return
        service.applyServerPropertyPatch(properties, true)
      } catch (error) {
        console.warn(`[protocol] servergetvariables failed: ${errorMessage(error)}`)
      }
    },

    async setSubscribeAllChannels(subscribe, client = service.requireConnectedClient()) {
      await client.execCommand(subscribe ? 'channelsubscribeall' : 'channelunsubscribeall')
      service.pushEvent(t(subscribe ? 'connection.subscribedAll' : 'connection.unsubscribedAll'), 'info')
    },

    async subscribeAllChannels(client) {
      try {
        await service.setSubscribeAllChannels(true, client)
      } catch (error) {
        service.pushFailure('connection.subscriptionFailed', error, 'warn')
      }
    },

    reset() {
      stopTreeRefresh()
      outOfView.clear()
    },
  }
}

/** The clients that the server lists, also those whose channels we do not see. */
async function listClientsVerbatim(client: NativeProtocolClient): Promise<ClientEnterInfo[]> {
  const rows = await client.execCommandWithResponse('clientlist -uid -away -voice -groups', 5_000)
  return rows.map(readClientEnter).filter(({ id }) => id > 0)
}
