import { Refusal } from '../errors.ts'
import { permissionId } from '../permission-ids.ts'
import type { Person } from '../records/person.ts'
import type { Playlist } from '../records/playlist.ts'
import { mustHaveAccess } from '../world/joining.ts'
import { everywhere } from '../world/no-way-up.ts'
import { isAdministrator, isStranger } from '../world/people.ts'
import { type Holder, isMore, permissionOf, UNLIMITED } from '../world/permissions.ts'
import type { Client, MusicBot, World } from '../world/world.ts'

/** `i_playlist_song_add_power` has to reach what the playlist says as `i_playlist_song_needed_add_power`. */
const PARTS = /^(i_client_music|i_playlist_song|i_playlist)_(needed_)?(\w+_power)$/

const neededFor = (power: string) => power.replace(PARTS, '$1_needed_$3')

/** What somebody may do with a playlist, and with the bot that plays it. Their own value for it comes first. */
function powerOver(world: World, holder: Holder, playlist: Playlist, power: string): number {
  return playlist.given.get(holder.person.databaseId)?.get(power) ?? permissionOf(world, holder, power)
}

/** Administrators get out of whatever holds them back, also of a small value that they have given themselves. */
function powerOfAuthor(world: World, author: Client, playlist: Playlist, power: string): number {
  return isAdministrator(author.person) ? UNLIMITED : powerOver(world, author, playlist, power)
}

export function mayWith(world: World, client: Client, playlist: Playlist, power: string): boolean {
  const bot = botWith(world, playlist)
  // Whoever may not know of a channel neither learns nor changes what a bot plays there.
  if (bot && client.hidden.has(bot.client.channel)) return false
  return reachesWith(playlist, power, powerOver(world, client, playlist, power))
}

export const botWith = ({ musicBots }: World, playlist: Playlist): MusicBot | undefined =>
  musicBots.values().find((bot) => bot.playlist === playlist)

function reachesWith(playlist: Playlist, power: string, value: number): boolean {
  const needed = playlist.needed.get(neededFor(power)) ?? 0
  return !isMore(needed === UNLIMITED ? needed : Math.max(1, needed), value)
}

export function mustHaveOver(world: World, client: Client, playlist: Playlist, power: string): void {
  if (!mayWith(world, client, playlist, power)) throw new Refusal('missingPermission', { permission: power })
  // Strangers play nothing to those who have closed their door.
  const bot = botWith(world, playlist)
  if (bot && power !== 'i_playlist_view_power' && isStranger(client.person))
    mustHaveAccess(world, client, bot.client.channel, '')
}

type Change = { permission: string; value: number | null; person?: Person }

/** Changes what a playlist asks of everybody, or what it gives to one person. `null` takes the value away. */
export function changePower(
  world: World,
  author: Client,
  playlist: Playlist,
  { permission, value, person }: Change,
): void {
  const [, family, needed, act] = PARTS.exec(permission) ?? []
  const isKnown = family !== undefined && permissionId(permission) > 0
  if (!isKnown || Boolean(needed) === Boolean(person))
    throw new Refusal('invalidParameter', { extra: 'permsid' })
  const isOfBot = family === 'i_client_music'
  const right = isOfBot ? 'i_client_music_modify_power' : 'i_playlist_permission_modify_power'
  if (!reachesWith(playlist, right, powerOfAuthor(world, author, playlist, right)))
    throw new Refusal('missingPermission', { permission: right })

  const power = `${family}_${act}`
  const holder = person && everywhere(world, { person })
  const before = holder ? powerOver(world, holder, playlist, power) : (playlist.needed.get(permission) ?? 0)
  const after = value ?? (holder ? permissionOf(world, holder, power) : 0)
  // Nobody hands out more than they have, nor takes away what they could not give.
  const own = powerOfAuthor(world, author, playlist, power)
  if ([before, after].some((each) => isMore(each, own)))
    throw new Refusal('missingPermission', { permission: power })

  const values = person
    ? (playlist.given.get(person.databaseId) ?? new Map<string, number>())
    : playlist.needed
  if (value === null) values.delete(permission)
  else values.set(permission, value)
  if (person && values.size > 0) playlist.given.set(person.databaseId, values)
  else if (person) playlist.given.delete(person.databaseId)
}
