/*
 * Reads the client list at intervals and brings the session's people and counts up to date with
 * it. A run copies `clientMap`, asks the server, applies only those rows whose entry is unchanged
 * since the copy, resolves missing channels and then rebuilds the tree once. After a wait the code
 * compares `model.client` with the client it began with, so a late answer does not touch another
 * connection. Server properties are fetched separately, on request, and handed to
 * `applyServerPropertyPatch`.
 */
import { setImmediate as nextTurn } from 'node:timers/promises'
import { isDeepStrictEqual } from 'node:util'
import type { NativeProtocolClient } from '../../protocol/client.ts'
import { type ClientEnterInfo, readClientEnter } from '../../protocol/client-events.ts'
import { errorMessage, isCommandTimeoutError } from '../../protocol/errors.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { CLIENT_TYPE_MUSIC_BOT, isDuradAroClient } from '../clients/types.ts'
import type { SessionCore, SessionPart } from '../core.ts'
import type { ClientEntry } from '../model.ts'

const FIRST_REFRESH_MS = 3_000
const REFRESH_EVERY_MS = 20_000

export function createRefresh({ model, broadcast, service }: SessionCore) {
  let firstRun: NodeJS.Timeout | undefined
  let interval: NodeJS.Timeout | undefined
  // Holds the client rather than a flag: a request that hangs on an old connection blocks only
  // that one, and the next client can start its own run.
  let refreshing: NativeProtocolClient | undefined
  /** People in channels that we may not subscribe to. They come and go without a word: only the list tells. */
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
      // A failure of a connection that has been replaced is neither counted as a timeout nor
      // shown.
      if (model.client !== client) return
      if (isCommandTimeoutError(error)) service.noteControlCommandTimeout('clientlist')
      service.pushFailure('connection.refreshFailed', error, 'warn')
    } finally {
      // A run for a newer client may have taken the mark in the meantime, and that one must stay.
      if (refreshing === client) refreshing = undefined
    }
  }

  function tickServerUptimeDisplay(): void {
    const onlineSince = service.serverOnlineSince()
    if (!model.serverInfo || model.serverInfo.onlineSince === onlineSince) return
    model.serverInfo = { ...model.serverInfo, onlineSince }
    broadcast('connection.serverInfoChanged', model.serverInfo)
  }

  function noteCounts(counts: { currentClients: number; channelCount: number }): void {
    const info = model.serverInfo && { ...model.serverInfo, ...counts }
    // Unchanged counts are not broadcast, so a quiet server causes no message every twenty
    // seconds.
    if (!info || isDeepStrictEqual(info, model.serverInfo)) return
    model.serverInfo = info
    broadcast('connection.serverInfoChanged', info)
  }

  async function takeOverList(clients: ClientEnterInfo[], before: Map<number, ClientEntry>): Promise<void> {
    const { client } = model
    // What the server has told of somebody since it wrote the list is newer.
    const isAsBefore = (id: number) => model.clientMap.get(id) === before.get(id)
    for (const [index, info] of clients.entries()) {
      // Nobody's voice waits for thousands of others.
      if (index % 500 === 499) await nextTurn()
      // Checked for each entry because the pause above lets other work run, before indexes 499,
      // 999 and so on.
      if (model.client !== client) return
      // Compares entry objects, which works because entries are replaced and not changed in place.
      // A newcomer is undefined on both sides and passes; somebody who left is undefined now but
      // not in the copy, and is skipped.
      if (!isAsBefore(info.id)) continue
      if (!before.has(info.id)) {
        // Nobody wants to see who is there.
        if (!service.isSubscribedTo(info.channelID)) continue
        // Only newcomers are noted. Whoever was in the map before the list was asked for is not
        // removed for being absent from it.
        outOfView.add(info.id)
      }
      service.storeListedClient(info)
    }
    const listed = new Set(clients.map(({ id }) => id))
    // `difference` returns a new set, so deleting from `outOfView` inside the loop is harmless. If
    // the entry has changed since the copy, only the mark goes and the client stays.
    for (const id of outOfView.difference(listed)) {
      outOfView.delete(id)
      if (isAsBefore(id)) service.removeClientEntry({ clid: String(id) })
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
      // Must be taken before the request: the comparison in `takeOverList` then shows what changed
      // while the answer was on its way.
      const before = new Map(model.clientMap)
      const clients = await listClientsVerbatim(client)
      if (model.client !== client) return
      await takeOverList(clients, before)
      // Comes before the rebuild, so that the channels found here are already in the tree.
      await service.resolveMissingClientChannels()
      if (model.client !== client) return
      service.rebuildTree()
      // As the server itself counts: music bots take nobody's place.
      const people = clients.filter(
        ({ id, type }) => type !== CLIENT_TYPE_MUSIC_BOT && !isDuradAroClient(model, id),
      )
      noteCounts({ currentClients: people.length, channelCount: model.channelMap.size })
    },

    async refreshServerVariables() {
      const { client } = model
      if (model.state !== 'connected') return
      const notifications = ['notifyserverupdated', 'notifyserveredited']
      try {
        const rows = await service.execCommandCollectingNotifies(
          'servergetvariables',
          {},
          { notifications, timeoutMs: 8_000 },
        )
        // Rows are merged into one patch, and a later row wins where a key repeats. An empty
        // result is not applied.
        const properties: NotifyRow = Object.assign({}, ...rows)
        if (model.client !== client || !Object.keys(properties).length) return
        service.applyServerPropertyPatch(properties, true)
      } catch (error) {
        console.warn(`[protocol] servergetvariables failed: ${errorMessage(error)}`)
      }
    },

    reset() {
      stopTreeRefresh()
      // Ids belong to one connection: kept over, they could have the next one remove somebody
      // else.
      outOfView.clear()
    },
  } satisfies SessionPart
}

/** The clients that the server lists, also those whose channels we do not see. */
async function listClientsVerbatim(client: NativeProtocolClient): Promise<ClientEnterInfo[]> {
  const rows = await client.execCommandWithResponse(
    'clientlist',
    {},
    { switches: ['uid', 'away', 'voice', 'groups'] },
  )
  return rows.map(readClientEnter).filter(({ id }) => id > 0)
}
