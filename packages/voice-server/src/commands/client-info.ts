import { Refusal } from '../errors.ts'
import { clientRow } from '../world/client-rows.ts'
import { may, mustHave } from '../world/permissions.ts'
import { clientNamed } from '../world/values.ts'
import type { Client } from '../world/world.ts'
import type { Ask, Commands } from './command.ts'

export const clientInfo: Commands = {
  whoami: ({ client, reply }) =>
    reply({
      client_id: client.id,
      client_channel_id: client.channel.id,
      client_nickname: client.properties.client_nickname!,
      client_database_id: client.person.databaseId,
      client_unique_identifier: client.person.uid,
    }),

  clientlist: (ask) => {
    const { world, client, reply } = ask
    mustHave(world, client, 'b_virtualserver_client_list')
    reply(
      [...world.clients.values()]
        .filter((other) => !client.hidden.has(other.channel))
        .map((other) => ({ cid: other.channel.id, ...clientRow(other) })),
    )
  },

  clientinfo: (ask) => {
    const other = clientToShow(ask)
    const { createdAt, lastConnectedAt, connections } = other.person
    ask.reply({
      cid: other.channel.id,
      ...clientRow(other),
      client_created: Math.floor(createdAt / 1000),
      client_lastconnected: Math.floor(lastConnectedAt / 1000),
      client_totalconnections: connections,
      client_idle_time: Math.round(performance.now() - other.lastActiveAt),
      ...(maySeeAddress(ask, other) && { connection_client_ip: other.address }),
    })
  },
}

/** Whoever may not know of a channel does not learn either when its people speak and leave. */
export function clientToShow({ world, client, row }: Ask): Client {
  const other = clientNamed(world, row)
  if (client.hidden.has(other.channel)) throw new Refusal('noSuchClient')
  if (other !== client) mustHave(world, client, 'b_client_info_view')
  return other
}

export function maySeeAddress({ world, client }: Ask, other: Client): boolean {
  return other === client || may(world, client, 'b_client_remoteaddress_view')
}
