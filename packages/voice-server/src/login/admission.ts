import { isLoopback } from '@brondal/serving/addresses.ts'
import { neighboursOf, networksOf } from '@brondal/serving/networks.ts'
import type { Row } from '@brondal/voice-link/command-text.ts'
import type { Link } from '@brondal/voice-link/link.ts'
import { Refusal } from '../errors.ts'
import { passwordHash } from '../passwords.ts'
import { LIMITS_AT_ZERO } from '../permission-ids.ts'
import type { TemporaryPassword } from '../records/temporary-password.ts'
import { activeBan, banRefusal, noteStoppedAttempt } from '../world/bans.ts'
import { defaultChannel } from '../world/channels.ts'
import { createClient } from '../world/clients.ts'
import { ServerGroup } from '../world/default-groups.ts'
import { knowsPassword } from '../world/guesses.ts'
import { countPeople } from '../world/head-count.ts'
import { mustBeAbleToJoin, mustBeFreeToGo } from '../world/joining.ts'
import { logEvent } from '../world/log.ts'
import { freeNickname, mustNotBeMistaken, readNickname } from '../world/nicknames.ts'
import { findPerson, isAdministrator, isStranger, spenderOf } from '../world/people.ts'
import { may, permissionOf } from '../world/permissions.ts'
import { usePrivilegeKey } from '../world/privilege-keys.ts'
import { findTemporaryPassword } from '../world/temporary-passwords.ts'
import { shortText } from '../world/values.ts'
import { hiddenChannels } from '../world/views.ts'
import type { Channel, Client, World } from '../world/world.ts'
import { accountProperties } from './account.ts'
import type { Identity, Visitor } from './handshake.ts'
import { securityLevel } from './identity.ts'

/** The same person with several windows and devices, and with lost connections that the server still believes in. */
const MOST_ENTRIES_OF_A_PERSON = LIMITS_AT_ZERO.get('i_client_max_clones_uid')!
/** Of all places. A wide network leaves fewer to the others, but never none. */
const LEFT_BY_AN_ADDRESS = 0.25
const PLACES_FOR_ANY_ADDRESS = LIMITS_AT_ZERO.get('i_client_max_clones_ip')!

/** Makes a client of a visitor, or says why it may not enter. Where its ghosts were, it has been all the time. */
export function admit(
  world: World,
  { identity, address, reaches }: Visitor,
  row: Row,
  link: Link,
  ghosts: Client[] = [],
): Client {
  if (!identity) throw new Refusal('notLoggedIn')
  const wantedLevel = Number(world.properties.virtualserver_needed_identity_security_level)
  const keyOffset = /^\d{1,20}$/.test(row.client_key_offset ?? '') ? row.client_key_offset! : '0'
  const level = levelOf(identity, keyOffset)
  const person = findPerson(world, identity.uid)
  const password = row.client_server_password ?? ''
  const isOwner = world.privilegeKeys.get(password)?.isOwners
  // An administrator who has asked for too much comes back to ask for less.
  if (level < wantedLevel && !isOwner && !person.serverGroups.has(ServerGroup.admin)) {
    throw new Refusal('identityRefused', { extra: wantedLevel })
  }
  const spender = spenderOf({ person, address })
  if (world.shortVisits(spender).left() < 1 || !world.logins(spender).spend()) throw new Refusal('flooding')
  const nickname = readNickname(row.client_nickname)
  const client = createClient({
    person,
    channel: defaultChannel(world),
    link,
    address,
    reaches,
    hwid: shortText(row.hwid, 100),
    properties: {
      client_nickname: freeNickname(world, nickname),
      client_nickname_phonetic: shortText(row.client_nickname_phonetic, 30),
      client_version: shortText(row.client_version, 100),
      client_platform: shortText(row.client_platform, 30),
      client_input_hardware: row.client_input_hardware === '0' ? '0' : '1',
      client_output_hardware: row.client_output_hardware === '0' ? '0' : '1',
      client_badges: shortText(row.client_badges, 1000),
      ...(identity.by === 'account' && accountProperties(identity.account)),
    },
  })
  const temporary = findTemporaryPassword(world, password)
  if (!isOwner) {
    mustNotBeBanned(world, client, nickname)
    mustKnowPassword(
      world,
      client,
      password,
      temporary ? passwordHash(temporary.password) : world.passwordHash,
    )
    // Whoever comes back has just given up a place.
    if (ghosts.length === 0) mustHavePlace(world, client)
    mustLeaveRoom(world, client)
  }
  mustNotBeMistaken(world, person, nickname)
  client.channel = wantedChannel(world, client, row, { temporary, ghosts })
  const ghost = ghosts.find(({ channel }) => channel === client.channel)
  if (ghost) client.properties.client_is_talker = ghost.properties.client_is_talker!
  if (world.isUnclaimed && identity.by !== 'name' && isLoopback(address)) {
    world.isUnclaimed = false
    person.serverGroups.add(ServerGroup.admin)
  }
  if (isOwner) {
    const { description } = usePrivilegeKey(world, client, password)
    logEvent({ world, client }, 'permissions', 'privilege key used', { description })
  }
  if (temporary) {
    logEvent({ world, client }, 'client', 'temporary password used', { description: temporary.description })
  }
  return client
}

/** Keys cost nothing but the work that has gone into them. An account is enough. */
function levelOf(identity: Identity, keyOffset: string): number {
  if (identity.by === 'key') return securityLevel(identity.publicKeyText, keyOffset)
  return identity.by === 'account' ? Number.POSITIVE_INFINITY : 0
}

/** A name counts as it was typed: somebody else may have it, and then the client gets a similar one. */
function mustNotBeBanned(world: World, client: Client, nickname: string): void {
  const visit = { uid: client.person.uid, address: client.address, names: [nickname] }
  const ban = activeBan(world, visit)
  if (!ban || may(world, client, 'b_client_ignore_bans')) return
  noteStoppedAttempt(world, ban, visit)
  logEvent({ world, client }, 'client', 'banned client refused', { reason: ban.reason })
  throw banRefusal(ban)
}

function mustKnowPassword(world: World, client: Client, password: string, hash: string): void {
  if (
    !may(world, client, 'b_virtualserver_join_ignore_password') &&
    !knowsPassword(world, client, password, hash)
  ) {
    throw new Refusal('wrongServerPassword')
  }
}

function mustHavePlace(world: World, client: Client): void {
  const { virtualserver_maxclients, virtualserver_reserved_slots } = world.properties
  const reserved = may(world, client, 'b_client_use_reserved_slot') ? 0 : Number(virtualserver_reserved_slots)
  const isFull = countPeople(world.clients.values()) >= Number(virtualserver_maxclients) - reserved
  // Strangers from a few addresses can take all places. Somebody has to get in who can throw them out.
  if (isFull && !isAdministrator(client.person)) throw new Refusal('serverFull')
}

/** One identity has only a few places, and one address never all of them: a single stranger fills no server. */
function mustLeaveRoom(world: World, client: Client): void {
  const { person, address } = client
  const present = [...world.clients.values()]
  const mustBeFewer = (by: string, count: number, usualLimit: number, times = 1) => {
    const limit = permissionOf(world, client, `i_client_max_clones_${by}`) * times || usualLimit
    if (limit > 0 && count >= limit) throw new Refusal('tooManyClones', { extra: by })
  }
  const ofPerson = present.filter((other) => other.person === person).length
  mustBeFewer('uid', ofPerson, MOST_ENTRIES_OF_A_PERSON)

  if (!isStranger(person)) return
  const places = Number(world.properties.virtualserver_maxclients)
  const crowds = neighboursOf(networksOf(address), present, (other) => networksOf(other.address))
  for (const { neighbours, times } of crowds) {
    const share = Math.floor(places * (1 - LEFT_BY_AN_ADDRESS / times))
    mustBeFewer('ip', neighbours.length, Math.max(share, PLACES_FOR_ANY_ADDRESS), times)
  }
}

/**
 * People who come back want their old channel, and a temporary password may lead into one. But a closed door there is
 * no reason to turn them away.
 */
function wantedChannel(
  world: World,
  client: Client,
  row: Row,
  { temporary, ghosts }: { temporary: TemporaryPassword | undefined; ghosts: Client[] },
): Channel {
  const target = world.channels.get(temporary?.channelId ?? 0)
  const wanted = target ?? findChannel(world, row.client_default_channel ?? '')
  const password = target ? temporary!.channelPasswordHash : row.client_default_channel_password
  if (wanted && ghosts.some(({ channel }) => channel === wanted)) return wanted
  if (!wanted || hiddenChannels(world, client).has(wanted)) return client.channel
  try {
    if (wanted !== client.channel) mustBeFreeToGo(world, client)
    mustBeAbleToJoin(world, client, wanted, password ?? '')
    return wanted
  } catch (error) {
    if (error instanceof Refusal) return client.channel
    throw error
  }
}

/** A channel is named by "/" and its id, or by the names that lead to it. */
function findChannel(world: World, text: string): Channel | undefined {
  if (/^\/\d+$/.test(text)) return world.channels.get(Number(text.slice(1)))
  const names = text.split('/').filter(Boolean)
  const found = names.reduce<Channel | undefined>(
    (parent, name) => parent?.children.find(({ properties }) => properties.channel_name === name),
    world.root,
  )
  return names.length > 0 ? found : undefined
}
