import type { AddressInfo } from 'node:net'
import type { RowOut } from '@brondal/voice-link/command-text.ts'
import { Refusal } from '../../errors.ts'
import type { Media } from '../../video/messages.ts'
import { tell } from '../notify.ts'
import { type Broadcast, type Channel, type Client, nextId, type Stream, type World } from '../world.ts'
import { missingToShare } from './rights.ts'

// Who shows what, and who watches it. The relay does what is decided here.

const RETURNS_WITHIN_MS = 20_000
/** Pages learn of the end of their relay by hearing nothing more, and wait a while whether it was only the line. */
const NOTICES_WITHIN_MS = 20_000
/**
 * Clients take lists that follow each other closely for one, and would keep what has just ended. And whoever switches a
 * camera on and off all the time would fill everybody's line.
 */
const LISTS_APART_MS = 500
/** Whether something has changed since the last list, for as long as the next one waits. */
const toldLately = new WeakMap<Channel, { isOld: boolean }>()

/** Lets people see each other. */
export function openVideo(world: World, place: AddressInfo, log: (text: string) => void): void {
  const clientsNumbered = (id: number) => [world.clients.get(id)].filter((client) => client !== undefined)
  world.relay.open(place, {
    assigned: (id, ssrc, sharerId, media) =>
      tell(clientsNumbered(id), 'notifyrtcstreamassignment', { streamid: ssrc, sclid: sharerId, media }),
    overloaded(id) {
      const broadcast = world.broadcasts.get(id)
      if (broadcast) takeAway(world, broadcast)
    },
    ended() {
      const withinMs = NOTICES_WITHIN_MS + RETURNS_WITHIN_MS
      for (const client of world.clients.values()) awaitReturn(world, client, withinMs)
    },
    logged: log,
  })
}

/** Begins a broadcast, or goes on with it in another way: with other sound, or from a page that has connected anew. */
export async function share(world: World, sharer: Client, media: Media, stream: Stream): Promise<void> {
  const known = broadcastOf(world, sharer, media)
  const broadcast = known ?? {
    id: nextId(world, 'broadcast'),
    sharer,
    channel: sharer.channel,
    media,
    stream,
    viewers: new Set(),
  }
  world.broadcasts.set(broadcast.id, broadcast)
  const refusal = await world.relay.share({ id: broadcast.id, clientId: sharer.id, media, ...stream })
  // They may have gone to another channel meanwhile.
  if (!world.broadcasts.has(broadcast.id)) return
  if (refusal) {
    if (!known) endBroadcast(world, broadcast)
    throw new Refusal(refusal)
  }
  clearTimeout(broadcast.ending)
  broadcast.stream = stream
  if (!known) {
    // Clients forget their own when a list comes without it, and the next one for all may have to wait.
    tell([sharer], 'notifybroadcastvideo', broadcastRows(world, broadcast.channel))
    tellBroadcasts(world, broadcast.channel)
  }
  // By this, clients know whose viewers they hear of.
  tell([sharer], 'notifyrtcstreamassignment', { streamid: broadcast.id, sclid: sharer.id })
}

export function broadcastOf(world: World, sharer: Client, media: Media): Broadcast | undefined {
  return sharedBy(world, sharer).find((broadcast) => broadcast.media === media)
}

export function endBroadcast(world: World, broadcast: Broadcast): void {
  clearTimeout(broadcast.ending)
  world.broadcasts.delete(broadcast.id)
  world.relay.stop(broadcast.id)
  tellBroadcasts(world, broadcast.channel)
}

/** The sharer has not asked for it, and hears of it. */
function takeAway(world: World, broadcast: Broadcast): void {
  const { id, sharer, media } = broadcast
  tell([sharer], 'notifyrtcstreamassignment', { streamid: id, sclid: 0, media })
  endBroadcast(world, broadcast)
}

export async function watch(world: World, viewer: Client, broadcast: Broadcast): Promise<void> {
  if (broadcast.viewers.has(viewer)) return
  broadcast.viewers.add(viewer)
  const refusal = await world.relay.watch(viewer.id, broadcast.id)
  if (!broadcast.viewers.has(viewer)) return
  if (refusal) {
    broadcast.viewers.delete(viewer)
    throw new Refusal(refusal)
  }
  const clname = viewer.properties.client_nickname!
  tell([broadcast.sharer], 'notifystreamjoined', { streamid: broadcast.id, clid: viewer.id, clname })
}

export function stopWatching(world: World, viewer: Client, { id, sharer, viewers }: Broadcast): void {
  if (!viewers.delete(viewer)) return
  world.relay.leave(viewer.id, id)
  tell([sharer], 'notifystreamleft', { streamid: id, clid: viewer.id })
}

/** Whoever leaves the channel sees nothing of it any more, and is not seen. */
export function leaveVideo(world: World, client: Client): void {
  for (const broadcast of sharedBy(world, client)) endBroadcast(world, broadcast)
  stopWatchingAll(world, client)
}

/** The client's page begins anew. */
export function interruptVideo(world: World, client: Client): void {
  awaitReturn(world, client, RETURNS_WITHIN_MS)
  world.relay.forget(client.id)
}

/** What the client has shared waits for its page, and so do those who watch. */
function awaitReturn(world: World, client: Client, withinMs: number): void {
  stopWatchingAll(world, client)
  for (const broadcast of sharedBy(world, client)) {
    clearTimeout(broadcast.ending)
    broadcast.ending = setTimeout(() => endBroadcast(world, broadcast), withinMs)
  }
}

/** Ends what somebody may no longer share. */
export function checkVideoRights(world: World, client: Client): void {
  for (const broadcast of sharedBy(world, client)) {
    if (missingToShare(world, client, broadcast.media, broadcast.stream.bitrate)) takeAway(world, broadcast)
  }
}

/** What there is to see in a channel. A list without anything still has a row. */
export function broadcastRows(world: World, channel: Channel): RowOut[] {
  const rows = [...world.broadcasts.values()]
    .filter((broadcast) => broadcast.channel === channel)
    .map(({ id, sharer, media }) => ({ bid: id, bt: media - 2, sclid: sharer.id }))
  return rows.length > 0 ? rows : [{}]
}

function tellBroadcasts(world: World, channel: Channel): void {
  const last = toldLately.get(channel)
  if (last) {
    last.isOld = true
    return
  }
  const told = { isOld: false }
  toldLately.set(channel, told)
  tell(channel.clients, 'notifybroadcastvideo', broadcastRows(world, channel))
  setTimeout(() => {
    toldLately.delete(channel)
    if (told.isOld) tellBroadcasts(world, channel)
  }, LISTS_APART_MS)
}

export function sharedBy(world: World, sharer: Client): Broadcast[] {
  return [...world.broadcasts.values()].filter((broadcast) => broadcast.sharer === sharer)
}

function stopWatchingAll(world: World, viewer: Client): void {
  for (const broadcast of world.broadcasts.values()) stopWatching(world, viewer, broadcast)
}
