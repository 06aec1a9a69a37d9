import type { RowOut } from '@brondal/voice-link/command-text.ts'
import { Refusal } from '../errors.ts'
import { dropChannel, lifetimeOf, removeWhenAbandoned, sendBotsAway } from '../world/channel-lifetime.ts'
import { mustFitInDepth, mustHaveChannelsLeft, spenders } from '../world/channel-limits.ts'
import { type ChannelChanges, mustBeFreeName, readChannelChanges } from '../world/channel-properties.ts'
import {
  addChannel,
  createChannel,
  defaultChannel,
  orderOf,
  placeChannel,
  withDescendants,
} from '../world/channels.ts'
import { Reason } from '../world/client-rows.ts'
import { moveClient } from '../world/clients.ts'
import { isBot } from '../world/head-count.ts'
import { followClient } from '../world/heard.ts'
import { mustBeFreeToGo } from '../world/joining.ts'
import { logEvent } from '../world/log.ts'
import { invokedBy, tell } from '../world/notify.ts'
import { spenderOf } from '../world/people.ts'
import { may, mustHave, mustReach, neededPower, passes } from '../world/permissions.ts'
import { channelNamed } from '../world/values.ts'
import { announceChannel, refreshView, tellOfChannel } from '../world/views.ts'
import type { Channel, Client, World } from '../world/world.ts'
import type { Ask, Commands } from './command.ts'
import { permissionValues } from './permission-values.ts'

export const channelEdit: Commands = {
  channelcreate: (ask) => {
    const { world, client, row } = ask
    const parent = parentNamed(ask, row.cpid)
    mustFitInDepth(world, client, parent, 1)
    if (parent !== world.root) mustHave(world, client, 'b_channel_create_child', parent)
    const after = row.channel_order === undefined ? undefined : siblingNamed(ask, parent, row.channel_order)
    const isLast = after === undefined || after === lastKnownTo(client, parent)
    if (!isLast) mustHave(world, client, 'b_channel_create_with_sortorder')
    const usual = { channel_delete_delay: world.properties.virtualserver_channel_temp_delete_delay_default! }
    const changes = readChannelChanges(world, client, createChannel(0, parent, usual), {
      channel_name: '',
      ...row,
    })
    const lifetime = lifetimeOf(changes)
    mustHaveChannelsLeft(world, client, lifetime, true)
    if (lifetime === 'temporary') mustBeFreeToGo(world, client)
    const isTooMuch = !world.newChannels(spenderOf(client)).spend()
    if (isTooMuch && !may(world, client, 'b_client_ignore_antiflood')) throw new Refusal('flooding')

    const channel = addChannel(world, usual, parent, isLast ? undefined : after)
    channel.makerId = client.person.databaseId
    spenders.set(channel, spenderOf(client))
    applyChanges(ask, channel, changes)
    client.person.channelGroups.set(
      channel.id,
      Number(world.properties.virtualserver_default_channel_admin_group),
    )
    announceChannel(world, channel, invokedBy(client))
    setNeededPowers(ask, channel)
    logEvent(ask, 'channel', 'channel created', { channel: channel.properties.channel_name! })
    // Empty, a temporary channel would be gone before its maker could enter it.
    if (lifetime === 'temporary') moveClient(world, client, channel, { reason: Reason.userAction })
  },

  channeledit: (ask) => {
    const { world, client, row } = ask
    const channel = channelNamed(ask, row.cid)
    const changes = readChannelChanges(world, client, channel, row)
    const isOwn = channel.makerId === client.person.databaseId
    if (isOwn && changes.properties.channel_flag_permanent !== undefined)
      mustHaveChannelsLeft(world, client, lifetimeOf(changes), false)
    const { channel_description, ...news }: RowOut = changes.properties
    if (changes.passwordHash !== undefined) news.channel_flag_password = changes.passwordHash !== ''
    const after =
      row.channel_order === undefined ? undefined : siblingNamed(ask, channel.parent!, row.channel_order)
    const isMoved = after !== undefined && (after?.id ?? 0) !== orderOf(channel, client.hidden)
    if (isMoved) mustHave(world, client, 'b_channel_modify_sortorder', channel)
    const isEdited = Object.keys(news).length > 0 || isMoved
    if (!isEdited && channel_description === undefined) throw new Refusal('noModifications')

    applyChanges(ask, channel, changes)
    if (isMoved) placeChannel(channel, channel.parent!, after)
    if (isEdited) {
      tellOfChannel(world, channel, 'notifychanneledited', (order) => ({
        cid: channel.id,
        ...news,
        ...(isMoved && { channel_order: order }),
        ...invokedBy(client),
      }))
    }
    if (channel_description !== undefined) tellDescription(world, channel, channel_description)
    logEvent(ask, 'channel', 'channel edited', { channel: channel.properties.channel_name! })
    removeWhenAbandoned(world, channel)
  },

  channelmove: (ask) => {
    const { world, client, row } = ask
    const channel = channelNamed(ask, row.cid)
    const parent = parentNamed(ask, row.cpid)
    const after = siblingNamed(ask, parent, row.order)
    if (after === channel || withDescendants(channel).includes(parent)) throw new Refusal('invalidParameter')
    if (parent === channel.parent && (after?.id ?? 0) === orderOf(channel, client.hidden)) {
      throw new Refusal('noModifications')
    }
    if (parent === channel.parent) mustHave(world, client, 'b_channel_modify_sortorder', channel)
    else {
      mustHave(world, client, 'b_channel_modify_parent', channel)
      mustFitInDepth(world, client, parent, levelsOf(channel))
      mustBeFreeName(client, channel, channel.properties.channel_name!, parent)
    }
    const left = channel.parent!
    placeChannel(channel, parent, after)
    for (const viewer of world.clients.values()) refreshView(world, viewer)
    tellOfChannel(world, channel, 'notifychannelmoved', (order) => ({
      cid: channel.id,
      cpid: parent.id,
      order,
      reasonid: Reason.moved,
      ...invokedBy(client),
    }))
    logEvent(ask, 'channel', 'channel moved', { channel: channel.properties.channel_name! })
    removeWhenAbandoned(world, left)
  },

  channeldelete: (ask) => {
    const { world, client, row } = ask
    const channel = channelNamed(ask, row.cid)
    const family = withDescendants(channel)
    const refuge = defaultChannel(world)
    if (family.includes(refuge)) throw new Refusal('defaultChannelStays')
    for (const gone of family) {
      mustHave(world, client, `b_channel_delete_${lifetimeOf(gone)}`, gone)
      const needed = neededPower(gone, 'i_channel_needed_delete_power')
      mustReach(world, client, 'i_channel_delete_power', needed, gone)
    }
    const people = family.flatMap(({ clients }) => [...clients]).filter((present) => !isBot(present))
    if (people.length > 0 && row.force !== '1') throw new Refusal('channelNotEmpty')
    if (people.length > 0) mustHave(world, client, 'b_channel_delete_flag_force', channel)
    sendBotsAway(world, channel)
    for (const person of people) {
      moveClient(world, person, refuge, {
        reason: Reason.channelKick,
        invoker: client,
        message: 'channel deleted',
      })
    }
    if (world.channels.has(channel.id)) dropChannel(world, channel, client)
  },
}

/**
 * What a new channel asks of people comes along in further rows, so that nobody enters it whom it is to keep out. What is
 * refused here, clients ask for once more, and people read why.
 */
function setNeededPowers(ask: Ask, channel: Channel): void {
  for (const asked of ask.rows) {
    if (asked.permsid === undefined) continue
    const row = { ...asked, cid: String(channel.id) }
    try {
      permissionValues.channeladdperm!({ ...ask, row, rows: [row] })
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
    }
  }
}

function levelsOf({ children }: Channel): number {
  return 1 + Math.max(0, ...children.map(levelsOf))
}

function applyChanges({ world }: Ask, channel: Channel, changes: ChannelChanges): void {
  if (changes.properties.channel_flag_default === '1') endOldDefault(world)
  channel.properties = { ...channel.properties, ...changes.properties }
  for (const client of channel.clients) followClient(world, client)
  channel.passwordHash = changes.passwordHash ?? channel.passwordHash
}

function endOldDefault(world: World): void {
  const old = defaultChannel(world)
  old.properties = { ...old.properties, channel_flag_default: '0' }
  tellOfChannel(world, old, 'notifychanneledited', () => ({
    cid: old.id,
    channel_flag_default: '0',
    ...invokedBy(null),
  }))
}

/** Descriptions may ask for a power of their own, so they do not travel with the other news. */
function tellDescription(world: World, channel: Channel, channel_description: RowOut[string]): void {
  const readers = [...world.clients.values()].filter(
    (reader) => !reader.hidden.has(channel) && passes(world, reader, 'description_view', channel),
  )
  tell(readers, 'notifychanneldescriptionchanged', { cid: channel.id, channel_description })
}

function parentNamed(ask: Ask, id = '0'): Channel {
  return id === '0' ? ask.world.root : channelNamed(ask, id)
}

function lastKnownTo({ hidden }: Client, parent: Channel): Channel | null {
  return parent.children.findLast((channel) => !hidden.has(channel)) ?? null
}

/** The sibling after which a channel is to stand, null for the first place. */
function siblingNamed(ask: Ask, parent: Channel, id = '0'): Channel | null {
  if (id === '0') return null
  const sibling = channelNamed(ask, id)
  if (sibling.parent !== parent) throw new Refusal('invalidParameter', { extra: 'channel_order' })
  return sibling
}
