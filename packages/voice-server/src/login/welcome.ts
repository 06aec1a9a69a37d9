import { channelRows } from '../world/channels.ts'
import { enterRow } from '../world/client-rows.ts'
import { CHANNEL_GROUP, SERVER_GROUP, tellGroups } from '../world/groups.ts'
import { tell } from '../world/notify.ts'
import { serverRow } from '../world/server-properties.ts'
import { tellPermissions } from '../world/standing.ts'
import { tellWhoIsThere } from '../world/views.ts'
import type { Client, World } from '../world/world.ts'

/** Tells a new client all that it needs for its first picture of the server, which ends with the channels. */
export function welcome(world: World, client: Client): void {
  tell([client], 'initserver', { ...serverRow(world), aclid: client.id })
  tell([client], 'notifycliententerview', enterRow(client))
  tellGroups(world, SERVER_GROUP, [client])
  tellGroups(world, CHANNEL_GROUP, [client])
  tellPermissions(world, client)
  tell([client], 'channellist', channelRows(world, client))
  tell([client], 'channellistfinished', {})
  tellWhoIsThere(client, [client.channel])
}
