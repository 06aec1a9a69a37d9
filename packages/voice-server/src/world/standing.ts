import { isGrant, PERMISSION_NAMES, permissionId } from '../permission-ids.ts'
import type { Person } from '../records/person.ts'
import type { Properties } from '../records/properties.ts'
import { VIDEO } from './default-groups.ts'
import { isBot } from './head-count.ts'
import { followClient } from './heard.ts'
import { tell, watchersOf } from './notify.ts'
import { channelGroupOf, may, permissionOf, SKIPS_CHANNELS, serverGroupsOf } from './permissions.ts'
import { checkVideoRights } from './video/broadcasts.ts'
import { refreshView } from './views.ts'
import type { Channel, Client, World } from './world.ts'

/** What others see of a client that follows from its groups and permissions. */
export function standing(world: World, client: Client): Properties {
  const { person, channel, properties } = client
  const hasChosen = properties.client_is_priority_speaker === '1'
  const isPriority =
    may(world, client, 'b_client_is_priority_speaker') ||
    (hasChosen && (isBot(client) || may(world, client, 'b_client_use_priority_speaker')))
  return {
    client_unique_identifier: person.uid,
    client_database_id: String(person.databaseId),
    client_description: person.description,
    client_flag_avatar: person.avatar,
    client_servergroups: serverGroupsOf(world, person).join(','),
    client_channel_group_id: String(channelGroupOf(world, person, channel)),
    client_talk_power: String(permissionOf(world, client, 'i_client_talk_power')),
    client_is_priority_speaker: isPriority ? '1' : '0',
    client_icon_id: String((person.permissions.get('i_icon_id')?.value ?? 0) >>> 0),
  }
}

/** Tells everyone who sees the client what has changed about it. */
export function changeClient(world: World, client: Client, changes: Properties): void {
  const news = Object.entries(changes).filter(([key, value]) => client.properties[key] !== value)
  if (news.length === 0) return
  Object.assign(client.properties, Object.fromEntries(news))
  followClient(world, client)
  const watchers = watchersOf(world, client.channel)
  tell(watchers, 'notifyclientupdated', { clid: client.id, ...Object.fromEntries(news) })
}

/** After a change of these permissions: everyone sees the new standing, and the client learns its rights. */
export function refreshStanding(world: World, client: Client, changed = PERMISSION_NAMES): void {
  const names = changed.includes(SKIPS_CHANNELS) ? PERMISSION_NAMES : changed
  changeClient(world, client, standing(world, client))
  tellPermissions(world, client, names)
  if (names.some((name) => name in VIDEO)) checkVideoRights(world, client)
  if (names.some(decidesView)) refreshView(world, client)
}

export function refreshPerson(world: World, person: Person, changed?: readonly string[]): void {
  for (const client of presencesOf(world, person)) refreshStanding(world, client, changed)
}

/** The same person may be here with several windows and devices. */
export function presencesOf(world: World, person: Person): Client[] {
  return [...world.clients.values()].filter((client) => client.person === person)
}

/**
 * Tells a client which of its rights are others than it has heard. One that it has lost comes with 0, and so does a
 * missing one for pictures: clients take these for granted until they hear of them.
 */
export function tellPermissions(world: World, client: Client, names = PERMISSION_NAMES): void {
  if (!client.link) return
  const rows = names.flatMap((name) => {
    const permvalue = permissionOf(world, client, name)
    const told = client.toldRights.get(name) ?? (name in VIDEO ? undefined : 0)
    if (isGrant(name) || permvalue === told) return []
    client.toldRights.set(name, permvalue)
    return { permid: permissionId(name), permsid: name, permvalue }
  })
  tell([client], 'notifyclientneededpermissions', rows)
}

/** The permissions for which somebody's value may be another one here than elsewhere. */
export function namesThatCountIn(world: World, { person }: Client, channel: Channel): string[] {
  const group = world.channelGroups.get(channelGroupOf(world, person, channel))
  const here = [channel.permissions, group?.permissions, person.channelPermissions.get(channel.id)]
  return here.flatMap((permissions) => [...(permissions?.keys() ?? [])])
}

export function decidesView(name: string): boolean {
  return name.endsWith('_view_power')
}
