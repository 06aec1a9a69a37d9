import type { Person } from '../records/person.ts'
import { createChannel } from './channels.ts'
import type { Holder } from './permissions.ts'
import type { Channel, World } from './world.ts'

/** Says nothing about anybody's rights, as most do. */
const ANY_CHANNEL = createChannel(-1, null, {})

/**
 * These people wherever the permissions may be others. There may be thousands, but those in the same groups have the same
 * rights, so one of each kind is enough.
 */
export function kindsOf(world: World, people: Person[], place: Channel, names: string[]): Holder[] {
  const telling = new Set([world.root, place])
  for (const channel of world.channels.values()) {
    if (channel.permissions.size > 0 && names.some((name) => channel.permissions.has(name)))
      telling.add(channel)
  }
  const kinds = new Map<string, Holder>()
  const seen = new Set<string>()
  for (const person of people) {
    const { uid, permissions, channelGroups, channelPermissions } = person
    const groups = [...person.serverGroups].join()
    if (permissions.size + channelGroups.size + channelPermissions.size === 0) {
      if (seen.has(groups)) continue
      seen.add(groups)
    }
    const ownPlaces = [...channelGroups.keys(), ...channelPermissions.keys()]
    const places = ownPlaces.flatMap((id) => world.channels.get(id) ?? [])
    for (const channel of new Set([ANY_CHANNEL, ...telling, ...places])) {
      const isSpecial = permissions.size > 0 || channelPermissions.has(channel.id)
      const where = isSpecial || telling.has(channel) ? channel.id : ANY_CHANNEL.id
      // Who has been given the default group keeps it when another becomes the default.
      const group = channelGroups.get(channel.id)
      kinds.set(`${isSpecial ? uid : groups} ${where} ${group}`, { person, channel })
    }
  }
  return [...kinds.values()]
}

/** The same people, each in a channel that they might make next. There they would be in the group for that. */
export function asMakers({ properties }: World, holders: Holder[]): Holder[] {
  const group = Number(properties.virtualserver_default_channel_admin_group)
  const channelGroups = new Map([[ANY_CHANNEL.id, group]])
  const people = new Set(holders.map(({ person }) => person))
  return [...people].map((person) => ({ person: { ...person, channelGroups }, channel: ANY_CHANNEL }))
}
