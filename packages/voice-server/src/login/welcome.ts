import { networkInterfaces } from 'node:os'
import { isLoopback } from '@brondal/serving/addresses.ts'
import type { RowOut } from '@brondal/voice-link/command-text.ts'
import type { Person } from '../records/person.ts'
import { channelRows } from '../world/channels.ts'
import { type Cause, enterRow, leaveRow, Reason } from '../world/client-rows.ts'
import { removeClient } from '../world/clients.ts'
import { CHANNEL_GROUP, SERVER_GROUP, tellGroups } from '../world/groups.ts'
import { tell } from '../world/notify.ts'
import { isAdministrator } from '../world/people.ts'
import { may } from '../world/permissions.ts'
import { serverRow } from '../world/server-properties.ts'
import { tellPermissions } from '../world/standing.ts'
import { tellWhoIsThere } from '../world/views.ts'
import { type Client, nextId, type World } from '../world/world.ts'

const ANOTHER_IS_ADMINISTRATOR =
  'You are a guest here. The administrator is another identity or account of this computer: ' +
  'connect as that one, make a privilege key, and use it as this one.'

/** Tells a new client all that it needs for its first picture of the server. `endWelcome` follows. */
export function welcome(world: World, client: Client): void {
  const forClient = { ...keyQuestion(world, client), ...wordsForOwner(world, client), aclid: client.id }
  tell([client], 'initserver', { ...serverRow(world), ...forClient })
  tell([client], 'notifycliententerview', enterRow(client))
  tellGroups(world, SERVER_GROUP, [client])
  tellGroups(world, CHANNEL_GROUP, [client])
  tellPermissions(world, client)
  tell([client], 'channellist', channelRows(world, client))
  tellWhoIsThere(client, [client.channel])
}

/** From now on, others hear what people say there. So they have to know before where others have put them meanwhile. */
export const endWelcome = (client: Client) => tell([client], 'channellistfinished', {})

/** Whoever has started the server has its key. While somebody is there from this computer, no friend is asked for it. */
function keyQuestion({ clients }: World, { address }: Client): RowOut {
  const hasHost = clients.values().some((other) => isLoopback(other.address))
  return hasHost && !isLoopback(address) ? { virtualserver_ask_for_privilegekey: 0 } : {}
}

/** Whoever has set the server up as somebody else would wonder why they may change nothing. */
function wordsForOwner({ people, properties }: World, { person, address }: Client): RowOut {
  const own = Object.values(networkInterfaces()).flatMap((addresses) => addresses ?? [])
  const isHere = (from: string) => own.some((one) => one.address === from)
  const isOwner = (other: Person) => isAdministrator(other) && isHere(other.lastAddress)
  if (isAdministrator(person) || !isHere(address) || !people.values().some(isOwner)) return {}
  const words = [properties.virtualserver_welcomemessage, ANOTHER_IS_ADMINISTRATOR]
  return { virtualserver_welcomemessage: words.filter(Boolean).join('\n') }
}

const TELLS_AND_DISCONNECTS = '3'
/** Clients take an earlier end for a broken connection, and come back. */
const STAYS_MS = 3000

/** A closed server tells people why, and they go. Whoever could open it again stays. */
export function sendAwayWithMessage(world: World, client: Client): void {
  const { virtualserver_hostmessage_mode: mode, virtualserver_hostmessage: message = '' } = world.properties
  if (mode !== TELLS_AND_DISCONNECTS || may(world, client, 'b_virtualserver_modify_hostmessage')) return
  const cause = { reason: Reason.serverKick, message, isPersonal: true }
  setTimeout(removeClient, STAYS_MS, world, client, cause).unref()
}

/** Tells somebody once more that they were thrown out. They are not on the server, and nobody sees them. */
export function sendAwayAgain(world: World, client: Client, kick: Cause): void {
  client.id = nextId(world, 'client')
  welcome(world, client)
  const sayWhy = () => tell([client], 'notifyclientleftview', leaveRow(client, kick))
  // A program that comes back by itself goes at once. One that people have sent listens only after it has come.
  sayWhy()
  setTimeout(() => {
    sayWhy()
    client.link?.end()
  }, STAYS_MS).unref()
}
