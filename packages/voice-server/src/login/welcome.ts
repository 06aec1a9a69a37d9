import { isLoopback } from '@brondal/serving/addresses.ts'
import type { RowOut } from '@brondal/voice-link/command-text.ts'
import { channelRows } from '../world/channels.ts'
import { type Cause, enterRow, leaveRow, Reason } from '../world/client-rows.ts'
import { removeClient } from '../world/clients.ts'
import { CHANNEL_GROUP, SERVER_GROUP, tellGroups } from '../world/groups.ts'
import { tell } from '../world/notify.ts'
import { may } from '../world/permissions.ts'
import { serverRow } from '../world/server-properties.ts'
import { tellPermissions } from '../world/standing.ts'
import { tellWhoIsThere } from '../world/views.ts'
import { type Client, nextId, type World } from '../world/world.ts'

/** Tells a new client all that it needs for its first picture of the server, which ends with the channels. */
export function welcome(world: World, client: Client): void {
  tell([client], 'initserver', { ...serverRow(world), ...keyQuestion(world, client), aclid: client.id })
  tell([client], 'notifycliententerview', enterRow(client))
  tellGroups(world, SERVER_GROUP, [client])
  tellGroups(world, CHANNEL_GROUP, [client])
  tellPermissions(world, client)
  tell([client], 'channellist', channelRows(world, client))
  tell([client], 'channellistfinished', {})
  tellWhoIsThere(client, [client.channel])
}

/** Whoever has started the server has its key. While somebody is there from this computer, no friend is asked for it. */
function keyQuestion({ clients }: World, { address }: Client): RowOut {
  const hasHost = clients.values().some((other) => isLoopback(other.address))
  return hasHost && !isLoopback(address) ? { virtualserver_ask_for_privilegekey: 0 } : {}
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
