import { noFileTraffic } from '../records/file-traffic.ts'
import type { Properties } from '../records/properties.ts'
import { removeWhenAbandoned } from './channel-lifetime.ts'
import { type Cause, causeRow, enterRow, leaveRow, Reason } from './client-rows.ts'
import { followClient, waitUntilAware } from './heard.ts'
import { logEvent } from './log.ts'
import { sees, tell, watchersOf } from './notify.ts'
import { rememberPerson, spenderOf } from './people.ts'
import { changeClient, namesThatCountIn, standing, tellPermissions } from './standing.ts'
import { forgetKick, keepUntilHeard, leaveUnheard, rememberKick } from './unheard.ts'
import { leaveVideo } from './video/broadcasts.ts'
import { hiddenChannels, refreshView, tellOutOfView, tellWhoIsThere } from './views.ts'
import { type Channel, type Client, nextId, type World } from './world.ts'

const NEW_CLIENT: Properties = {
  client_type: '0',
  client_type_exact: '0',
  client_away: '0',
  client_away_message: '',
  client_input_muted: '0',
  client_output_muted: '0',
  client_outputonly_muted: '0',
  client_input_hardware: '1',
  client_output_hardware: '1',
  client_is_recording: '0',
  client_is_talker: '0',
  client_talk_request: '0',
  client_talk_request_msg: '',
  client_is_priority_speaker: '0',
  client_is_channel_commander: '0',
  client_nickname_phonetic: '',
  client_country: '',
  client_badges: '',
}

/** Someone who is about to enter. */
export function createClient({
  person,
  channel,
  properties,
  link,
  address,
  reaches = '',
  hwid = '',
}: Pick<Client, 'person' | 'channel' | 'properties' | 'link' | 'address'> &
  Partial<Pick<Client, 'reaches' | 'hwid'>>): Client {
  const now = performance.now()
  return {
    id: 0,
    person,
    channel,
    properties: { ...NEW_CLIENT, ...properties },
    subscriptions: new Set(),
    subscribesToAll: false,
    hidden: new Set(),
    follows: new Set(),
    toldRights: new Map(),
    link,
    hwid,
    address,
    reaches,
    connectedAt: now,
    lastActiveAt: now,
    unheard: [],
    reportedLoss: {},
    lossShares: undefined,
    fileTraffic: noFileTraffic(),
    measurements: [],
  }
}

/** Puts a client on the server and tells those who see its channel. */
export function enterServer(world: World, client: Client): void {
  client.id = nextId(world, 'client')
  const { person } = client
  rememberPerson(world, person)
  person.nickname = client.properties.client_nickname!
  person.lastConnectedAt = Date.now()
  person.lastAddress = client.address
  person.connections += 1
  const watchers = watchersOf(world, client.channel)
  world.clients.set(client.id, client)
  client.channel.clients.add(client)
  client.hidden = hiddenChannels(world, client)
  Object.assign(client.properties, standing(world, client))
  followClient(world, client)
  tell(watchers, 'notifycliententerview', enterRow(client, 0, { reason: Reason.userAction }))
  logEvent({ world, client }, 'client', 'client connected')
}

export function moveClient(world: World, client: Client, to: Channel, cause: Cause): void {
  const from = client.channel
  if (from === to) return
  leaveVideo(world, client)
  const keeping: Client[] = [client]
  const losing: Client[] = []
  const finding: Client[] = []
  for (const watcher of world.clients.values()) {
    if (!watcher.link || watcher === client) continue
    if (sees(watcher, from)) (sees(watcher, to) ? keeping : losing).push(watcher)
    else if (sees(watcher, to)) finding.push(watcher)
  }
  from.clients.delete(client)
  to.clients.add(client)
  client.channel = to
  if (cause.reason !== Reason.userAction) void waitUntilAware(world, client)
  refreshView(world, client)

  const way = { clid: client.id, cfid: from.id, ctid: to.id, ...causeRow(cause) }
  tell(keeping, 'notifyclientmoved', way)
  tell(losing, 'notifyclientleftview', way)
  tell(finding, 'notifycliententerview', enterRow(client, from.id, cause))
  if (!client.subscriptions.has(to)) tellWhoIsThere(client, [to])
  if (!client.subscriptions.has(from)) tellOutOfView(client, from)

  const talker = { client_is_talker: '0', client_talk_request: '0', client_talk_request_msg: '' }
  changeClient(world, client, { ...standing(world, client), ...talker })
  followClient(world, client)
  tellPermissions(
    world,
    client,
    [from, to].flatMap((channel) => namesThatCountIn(world, client, channel)),
  )
  removeWhenAbandoned(world, from)
  const { invoker } = cause
  if (invoker) {
    const again = (back: Client) => world.channels.has(to.id) && moveClient(world, back, to, cause)
    keepUntilHeard(client, { sender: invoker, again })
  }
}

const SHORT_VISIT_MS = 10_000
const LEAVES: Record<number, string> = {
  [Reason.timeout]: 'client connection lost',
  [Reason.serverKick]: 'client kicked from server',
  [Reason.ban]: 'client banned',
  [Reason.serverLeft]: 'client disconnected',
}

/** Takes a client off the server and says goodbye to it, if it still listens. */
export function removeClient(world: World, client: Client, cause: Cause): void {
  if (takeAway(world, client, cause)) removeWhenAbandoned(world, client.channel)
}

/** The same, but its channel stays, also if that needs somebody. Answers false if the client was gone already. */
export function takeAway(world: World, client: Client, cause: Cause): boolean {
  if (!world.clients.delete(client.id)) return false
  world.voice.left(client.id)
  leaveVideo(world, client)
  world.relay.forget(client.id)
  // Everybody hears of each coming and going.
  const isShort = performance.now() - client.connectedAt < SHORT_VISIT_MS
  if (isShort && client.link) world.shortVisits(spenderOf(client)).spend()
  const others = watchersOf(world, client.channel)
  client.channel.clients.delete(client)
  const told = cause.isPersonal ? { ...cause, message: '' } : cause
  tell(others, 'notifyclientleftview', leaveRow(client, told))
  tell([client], 'notifyclientleftview', leaveRow(client, cause))
  if (cause.reason === Reason.serverKick) rememberKick(world, client, cause)
  client.link?.endWhenRead().then((hasRead) => {
    if (hasRead) forgetKick(world, client)
    else leaveUnheard(world, client)
  })
  const { invoker, message = '' } = told
  logEvent({ world, client: invoker ?? client }, 'client', LEAVES[cause.reason] ?? 'client gone', {
    ...(invoker && { client: client.properties.client_nickname! }),
    reason: message,
  })
  return true
}
