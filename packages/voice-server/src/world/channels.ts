import { record, withPassing } from '@brondal/serving/records/record.ts'
import type { RowOut } from '@brondal/voice-link/command-text.ts'
import type { KeptChannel } from '../records/kept-channel.ts'
import type { Properties } from '../records/properties.ts'
import { type Channel, type Client, nextId, type World } from './world.ts'

const NONE: ReadonlySet<Channel> = new Set()
/** What clients propose for a new channel, too: whoever may create one at all needs no further right for it. */
const NEW_CHANNEL: Properties = {
  channel_name: '',
  channel_topic: '',
  channel_description: '',
  channel_name_phonetic: '',
  channel_codec: '4',
  channel_codec_quality: '6',
  channel_needed_talk_power: '0',
  channel_icon_id: '0',
  channel_flag_default: '0',
  channel_flag_permanent: '0',
  channel_flag_semi_permanent: '0',
  channel_flag_maxclients_unlimited: '1',
  channel_maxclients: '-1',
  channel_flag_maxfamilyclients_inherited: '1',
  channel_flag_maxfamilyclients_unlimited: '0',
  channel_maxfamilyclients: '-1',
  channel_delete_delay: '0',
}

export function createChannel(id: number, parent: Channel | null, properties: Properties): Channel {
  const kept = { passwordHash: '', permissions: new Map(), messages: [], makerId: 0 }
  return openChannel(record({ id, properties: { ...NEW_CHANNEL, ...properties }, ...kept }), parent)
}

/** A channel that an older server may have left, still empty. */
export function openChannel(kept: KeptChannel, parent: Channel | null): Channel {
  const isComplete = Object.keys(NEW_CHANNEL).every((key) => key in kept.properties)
  if (!isComplete) kept.properties = { ...NEW_CHANNEL, ...kept.properties }
  return withPassing(kept, { parent, children: [], clients: new Set<Client>(), removal: undefined })
}

/** Adds a channel below `parent`, behind its sibling `after`, or as the first. */
export function addChannel(
  world: World,
  properties: Properties,
  parent = world.root,
  after: Channel | null = parent.children.at(-1) ?? null,
): Channel {
  const channel = createChannel(nextId(world, 'channel'), parent, properties)
  insertAfter(parent, channel, after)
  world.channels.set(channel.id, channel)
  return channel
}

export function placeChannel(channel: Channel, parent: Channel, after: Channel | null): void {
  const siblings = channel.parent!.children
  siblings.splice(siblings.indexOf(channel), 1)
  channel.parent = parent
  insertAfter(parent, channel, after)
}

export function forgetChannel(world: World, channel: Channel): void {
  const siblings = channel.parent!.children
  siblings.splice(siblings.indexOf(channel), 1)
  for (const gone of withDescendants(channel)) {
    clearTimeout(gone.removal)
    world.channels.delete(gone.id)
    void world.files.remove(gone.id, '/')
    for (const client of world.clients.values()) {
      client.subscriptions.delete(gone)
      client.hidden.delete(gone)
    }
    for (const person of world.people.values()) {
      person.channelGroups.delete(gone.id)
      person.channelPermissions.delete(gone.id)
    }
  }
}

/** A channel and all below it, in the order in which people see them. */
export function withDescendants(channel: Channel): Channel[] {
  return [channel, ...channel.children.flatMap(withDescendants)]
}

export function defaultChannel(world: World): Channel {
  const channels = [...world.channels.values()]
  return channels.find(({ properties }) => properties.channel_flag_default === '1') ?? channels[0]!
}

/** The id of the nearest sibling above that is not hidden, 0 for the first: this is how clients learn the order. */
export function orderOf(channel: Channel, hidden: ReadonlySet<Channel> = NONE): number {
  const siblings = channel.parent!.children
  let position = siblings.indexOf(channel) - 1
  while (position >= 0 && hidden.has(siblings[position]!)) position -= 1
  return siblings[position]?.id ?? 0
}

/** What everyone may know of a channel. Its description is asked for apart. */
export function channelRow(channel: Channel, hidden?: ReadonlySet<Channel>): RowOut {
  const { channel_description, ...properties } = channel.properties
  return {
    cid: channel.id,
    cpid: channel.parent!.id,
    channel_order: orderOf(channel, hidden),
    ...properties,
    channel_codec_is_unencrypted: 0,
    channel_flag_password: channel.passwordHash !== '',
  }
}

/** All channels that a client may know of, in the order in which people see them. */
export function channelRows(world: World, { hidden }: Client): RowOut[] {
  return withDescendants(world.root)
    .filter((channel) => channel !== world.root && !hidden.has(channel))
    .map((channel) => channelRow(channel, hidden))
}

function insertAfter(parent: Channel, channel: Channel, after: Channel | null): void {
  parent.children.splice(after ? parent.children.indexOf(after) + 1 : 0, 0, channel)
}
