import type { RowOut } from '@brondal/voice-link/command-text.ts'
import { channelRow, orderOf, withDescendants } from './channels.ts'
import { enterRow, Reason } from './client-rows.ts'
import { tell } from './notify.ts'
import { passes, permissionOf, UNLIMITED } from './permissions.ts'
import type { Channel, Client, World } from './world.ts'

/** Tells everyone who may know of the channel. The row depends on the sibling that they see above it. */
export function tellOfChannel(
  world: World,
  channel: Channel,
  name: string,
  row: (order: number) => RowOut,
): void {
  const viewers = [...world.clients.values()].filter(({ link, hidden }) => link && !hidden.has(channel))
  for (const [order, group] of Map.groupBy(viewers, ({ hidden }) => orderOf(channel, hidden))) {
    tell(group, name, row(order))
  }
}

/** Makes a new channel known, and its people to those who want to see everyone. */
export function announceChannel(world: World, channel: Channel, invoker: RowOut): void {
  for (const { hidden } of world.clients.values()) if (hidden.has(channel.parent!)) hidden.add(channel)
  tellOfChannel(world, channel, 'notifychannelcreated', (order) => ({
    ...channelRow(channel),
    channel_order: order,
    ...invoker,
  }))
  for (const client of world.clients.values()) followNewChannels(world, client, [channel])
}

/** Shows and hides channels after the client has moved, or after a power has changed in one of them. */
export function refreshView(world: World, client: Client, changed = world.root): void {
  const hidden = hiddenChannels(world, client, changed)
  const family = withDescendants(changed)
  const shown = family.filter((channel) => client.hidden.has(channel) && !hidden.has(channel))
  const gone = family.filter((channel) => !client.hidden.has(channel) && hidden.has(channel))
  for (const channel of shown) client.hidden.delete(channel)
  for (const channel of gone) {
    client.hidden.add(channel)
    client.subscriptions.delete(channel)
  }
  tell(
    [client],
    'notifychannelshow',
    shown.map((channel) => channelRow(channel, client.hidden)),
  )
  tell(
    [client],
    'notifychannelhide',
    gone.map(({ id }) => ({ cid: id })),
  )
  followNewChannels(world, client, shown)
}

/** The channels that the client may not know of, among `top` and all below it. */
export function hiddenChannels(world: World, client: Client, top = world.root): Set<Channel> {
  const hidden = new Set<Channel>()
  const wayToOwn = new Set<Channel>()
  for (let channel: Channel | null = client.channel; channel; channel = channel.parent) wayToOwn.add(channel)
  const visit = (channel: Channel, parentIsHidden: boolean) => {
    const isHidden = !wayToOwn.has(channel) && (parentIsHidden || !passes(world, client, 'view', channel))
    if (isHidden) hidden.add(channel)
    for (const child of channel.children) visit(child, isHidden)
  }
  visit(top, top.parent !== null && client.hidden.has(top.parent))
  return hidden
}

export function subscriptionsLeft(world: World, client: Client): number {
  const most = permissionOf(world, client, 'i_client_max_channel_subscriptions', world.root)
  return most === UNLIMITED ? Number.POSITIVE_INFINITY : Math.max(0, most - client.subscriptions.size)
}

/** Keeps a client informed about the people in channels, as far as it has the power. */
export function subscribe(world: World, client: Client, channels: Channel[]): void {
  const news = channels
    .filter(
      (channel) =>
        !client.subscriptions.has(channel) &&
        !client.hidden.has(channel) &&
        passes(world, client, 'subscribe', channel),
    )
    .slice(0, subscriptionsLeft(world, client))
  const unseen = news.filter((channel) => channel !== client.channel)
  for (const channel of news) client.subscriptions.add(channel)
  tell(
    [client],
    'notifychannelsubscribed',
    news.map(({ id }) => ({ cid: id })),
  )
  tellWhoIsThere(client, unseen)
}

export function unsubscribe(client: Client, channels: Channel[]): void {
  // People always see who is with them, whatever they subscribe to.
  const gone = channels.filter(
    (channel) => client.subscriptions.delete(channel) && channel !== client.channel,
  )
  tell(
    [client],
    'notifychannelunsubscribed',
    gone.map(({ id }) => ({ cid: id })),
  )
}

function followNewChannels(world: World, client: Client, channels: Channel[]): void {
  if (client.link && client.subscribesToAll) subscribe(world, client, channels)
}

export function tellWhoIsThere(client: Client, channels: Channel[]): void {
  const others = channels.flatMap((channel) => [...channel.clients]).filter((other) => other !== client)
  tell(
    [client],
    'notifycliententerview',
    others.map((other) => enterRow(other)),
  )
}

export function tellOutOfView(client: Client, { id, clients }: Channel): void {
  const way = { cfid: id, ctid: 0, reasonid: Reason.moved }
  tell(
    [client],
    'notifyclientleftview',
    [...clients].map((other) => ({ clid: other.id, ...way })),
  )
}
