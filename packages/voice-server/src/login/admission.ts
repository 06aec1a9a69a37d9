import { Refusal } from '../errors.ts'
import type { Row } from '../link/command-text.ts'
import type { Link } from '../link/link.ts'
import { passwordFits } from '../passwords.ts'
import { activeBan, banRefusal, isLoopback } from '../world/bans.ts'
import { defaultChannel } from '../world/channels.ts'
import { createClient } from '../world/clients.ts'
import { ServerGroup } from '../world/groups.ts'
import { mustBeAbleToJoin } from '../world/joining.ts'
import { findPerson } from '../world/people.ts'
import { may, permissionOf } from '../world/permissions.ts'
import { shortText } from '../world/values.ts'
import { hiddenChannels } from '../world/views.ts'
import type { Channel, Client, World } from '../world/world.ts'
import type { Visitor } from './handshake.ts'
import { securityLevel } from './identity.ts'

/** Makes a client of a visitor, or says why it may not enter. */
export function admit(world: World, { identity, address }: Visitor, row: Row, link: Link): Client {
  if (!identity) throw new Refusal('notLoggedIn')
  const wantedLevel = Number(world.properties.virtualserver_needed_identity_security_level)
  const keyOffset = /^\d{1,20}$/.test(row.client_key_offset ?? '') ? row.client_key_offset! : '0'
  const level = identity.publicKeyText === null ? 0 : securityLevel(identity.publicKeyText, keyOffset)
  if (level < wantedLevel) throw new Refusal('identityRefused', { extra: wantedLevel })

  const person = findPerson(world, identity.uid)
  const client = createClient({
    person,
    channel: defaultChannel(world),
    link,
    address,
    properties: {
      client_nickname: freeNickname(world, shortText(row.client_nickname, 30).trim() || 'Client'),
      client_nickname_phonetic: shortText(row.client_nickname_phonetic, 30),
      client_version: shortText(row.client_version, 100),
      client_platform: shortText(row.client_platform, 30),
      client_input_hardware: row.client_input_hardware === '0' ? '0' : '1',
      client_output_hardware: row.client_output_hardware === '0' ? '0' : '1',
      client_badges: shortText(row.client_badges, 1000),
    },
  })
  mustBeWelcome(world, client, row.client_server_password ?? '')
  client.channel = wantedChannel(world, client, row)
  if (world.isUnclaimed && identity.publicKeyText !== null && isLoopback(address)) {
    world.isUnclaimed = false
    person.serverGroups.add(ServerGroup.admin)
  }
  return client
}

function mustBeWelcome(world: World, client: Client, password: string): void {
  const ban = activeBan(world, client.person.uid, client.address)
  if (ban && !may(world, client, 'b_client_ignore_bans')) throw banRefusal(ban)
  if (
    !passwordFits(password, world.passwordHash) &&
    !may(world, client, 'b_virtualserver_join_ignore_password')
  ) {
    throw new Refusal('wrongServerPassword')
  }
  const { virtualserver_maxclients, virtualserver_reserved_slots } = world.properties
  const reserved = may(world, client, 'b_client_use_reserved_slot') ? 0 : Number(virtualserver_reserved_slots)
  if (world.clients.size >= Number(virtualserver_maxclients) - reserved) throw new Refusal('serverFull')

  const mostClones = permissionOf(world, client, 'i_client_max_clones_uid')
  const clones = [...world.clients.values()].filter(({ person }) => person === client.person).length
  if (mostClones > 0 && clones >= mostClones) throw new Refusal('tooManyClones', { extra: 'uid' })
}

/** People who come back want their old channel, but a closed door there is no reason to turn them away. */
function wantedChannel(world: World, client: Client, row: Row): Channel {
  const wanted = findChannel(world, row.client_default_channel ?? '')
  if (!wanted || hiddenChannels(world, client).has(wanted)) return client.channel
  try {
    mustBeAbleToJoin(world, client, wanted, row.client_default_channel_password ?? '')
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

function freeNickname(world: World, wanted: string): string {
  const taken = new Set([...world.clients.values()].map(({ properties }) => properties.client_nickname))
  let nickname = wanted
  for (let number = 1; taken.has(nickname); number += 1) nickname = `${wanted.slice(0, 27)}${number}`
  return nickname
}
