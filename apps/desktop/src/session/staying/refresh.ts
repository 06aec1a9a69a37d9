import { setImmediate as nextTurn } from 'node:timers/promises'
import { isDeepStrictEqual } from 'node:util'
import type { NativeProtocolClient } from '../../protocol/client.ts'
import { type ClientEnterInfo, readClientEnter } from '../../protocol/client-events.ts'
import { errorMessage, isCommandTimeoutError } from '../../protocol/errors.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { CLIENT_TYPE_MUSIC_BOT, isDuradAroClient } from '../clients/types.ts'
import type { SessionCore } from '../core.ts'
import { keptForConnection } from '../kept.ts'
import type { ClientEntry } from '../model/model.ts'
import { goneLately, removeClientEntry, storeListedClient } from '../news/clients.ts'
import { applyServerPropertyPatch, serverOnlineSince } from '../news/server-properties.ts'
import type { Session } from '../session.ts'
import { rebuildTree } from '../tree/rebuild.ts'
import { clearClientListTimeoutStreak, noteControlCommandTimeout } from './health-probe.ts'
import { resolveMissingClientChannels } from './missing-channels.ts'
import { execCommandCollectingNotifies } from './notify-collector.ts'
import { isSubscribedTo } from './subscriptions.ts'

const FIRST_REFRESH_MS = 3_000
const REFRESH_EVERY_MS = 20_000

const refreshOf = keptForConnection(() => ({
  isRunning: false,
  /** People in channels that we may not subscribe to. They come and go without a word: only the list tells. */
  outOfView: new Set<number>(),
}))

/** From now on, until the connection ends. */
export function startTreeRefresh(session: SessionCore): void {
  const refresh = () => void runRefresh(session)
  const first = setTimeout(refresh, FIRST_REFRESH_MS)
  const interval = setInterval(refresh, REFRESH_EVERY_MS)
  session.model.connection.signal.addEventListener('abort', () => {
    clearTimeout(first)
    clearInterval(interval)
  })
}

async function runRefresh(session: SessionCore): Promise<void> {
  const { model } = session
  const { client } = model
  const refresh = refreshOf(session)
  if (!client || refresh.isRunning || model.state !== 'connected' || !model.channelsInitialized) return
  refresh.isRunning = true
  tickServerUptimeDisplay(session)
  try {
    await refreshTree(session)
    clearClientListTimeoutStreak(session)
  } catch (error) {
    if (model.client !== client) return
    if (isCommandTimeoutError(error)) noteControlCommandTimeout(session, 'clientlist')
    // Nobody has asked for it, and the next one comes by itself.
    console.warn(`[connection] tree refresh failed: ${errorMessage(error)}`)
  } finally {
    refresh.isRunning = false
  }
}

function tickServerUptimeDisplay(session: Session): void {
  const { model, broadcast } = session
  const onlineSince = serverOnlineSince(session)
  if (!model.serverInfo || model.serverInfo.onlineSince === onlineSince) return
  model.serverInfo = { ...model.serverInfo, onlineSince }
  broadcast('connection.serverInfoChanged', model.serverInfo)
}

/** Brings the tree to what the server lists. */
export async function refreshTree(session: SessionCore): Promise<void> {
  const { model } = session
  const { client } = model
  if (!client || !model.channelsInitialized) return
  const before = new Map(model.clientMap)
  goneLately(session).clear()
  const clients = await listClientsVerbatim(client)
  if (model.client !== client) return
  await takeOverList(session, clients, before)
  await resolveMissingClientChannels(session)
  if (model.client !== client) return
  rebuildTree(session)
  // As the server itself counts: music bots take nobody's place.
  const people = clients.filter(
    ({ id, type }) => type !== CLIENT_TYPE_MUSIC_BOT && !isDuradAroClient(model, id),
  )
  noteCounts(session, { currentClients: people.length, channelCount: model.channelMap.size })
}

/** The clients that the server lists, also those whose channels we do not see. */
async function listClientsVerbatim(client: NativeProtocolClient): Promise<ClientEnterInfo[]> {
  const switches = ['uid', 'away', 'voice', 'groups']
  const rows = await client.execCommandWithResponse('clientlist', {}, { switches })
  return rows.map(readClientEnter).filter(({ id }) => id > 0)
}

async function takeOverList(
  session: SessionCore,
  clients: ClientEnterInfo[],
  before: Map<number, ClientEntry>,
): Promise<void> {
  const { model } = session
  const { client } = model
  const { outOfView } = refreshOf(session)
  const gone = goneLately(session)
  // What the server has told of somebody since it wrote the list is newer. Some have come and gone.
  const isAsBefore = (id: number) => model.clientMap.get(id) === before.get(id) && !gone.has(id)
  for (const [index, info] of clients.entries()) {
    // Nobody's voice waits for thousands of others.
    if (index % 500 === 499) await nextTurn()
    if (model.client !== client) return
    if (!isAsBefore(info.id)) continue
    if (!before.has(info.id)) {
      // Nobody wants to see who is there.
      if (!isSubscribedTo(session, info.channelID)) continue
      outOfView.add(info.id)
    }
    storeListedClient(session, info)
  }
  const listed = new Set(clients.map(({ id }) => id))
  for (const id of outOfView.difference(listed)) {
    outOfView.delete(id)
    if (isAsBefore(id)) removeClientEntry(session, { clid: String(id) })
  }
}

function noteCounts(
  { model, broadcast }: Session,
  counts: { currentClients: number; channelCount: number },
): void {
  const info = model.serverInfo && { ...model.serverInfo, ...counts }
  if (!info || isDeepStrictEqual(info, model.serverInfo)) return
  model.serverInfo = info
  broadcast('connection.serverInfoChanged', info)
}

export async function refreshServerVariables(session: Session): Promise<void> {
  const { model } = session
  const { client } = model
  if (model.state !== 'connected') return
  const answer = { notifications: ['notifyserverupdated', 'notifyserveredited'], timeoutMs: 8_000 }
  try {
    const rows = await execCommandCollectingNotifies(session, 'servergetvariables', {}, answer)
    const properties: NotifyRow = Object.assign({}, ...rows)
    if (model.client !== client || !Object.keys(properties).length) return
    applyServerPropertyPatch(session, properties)
  } catch (error) {
    console.warn(`[protocol] servergetvariables failed: ${errorMessage(error)}`)
  }
}
