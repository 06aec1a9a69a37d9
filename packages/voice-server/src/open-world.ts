import { randomBytes } from 'node:crypto'
import { join } from 'node:path'
import { createFileStore } from './files/store.ts'
import { openTransfers } from './files/transfers.ts'
import { folderVault, memoryVault } from './files/vault.ts'
import { passwordHash } from './passwords.ts'
import type { VoiceServerOptions } from './server.ts'
import { readKept, restoreChannels } from './storage.ts'
import { isLoopback } from './world/bans.ts'
import { createChannel } from './world/channels.ts'
import { addDefaultChannels } from './world/default-channels.ts'
import { defaultChannelGroups, defaultServerGroups, ServerGroup } from './world/groups.ts'
import { newServerProperties } from './world/server-properties.ts'
import type { World } from './world/world.ts'

/** The world as the folder has kept it, or a new one. */
export async function openWorld(options: VoiceServerOptions, host: string): Promise<World> {
  const { folder, filePort, name, password, maxClients, firstIsAdministrator = isLoopback(host) } = options
  const vault = folder ? await folderVault(join(folder, 'files')) : memoryVault()
  const kept = folder ? await readKept(folder) : undefined
  const files = createFileStore(vault, kept?.files)

  const world: World = {
    startedAt: Date.now(),
    properties: {
      ...newServerProperties(),
      virtualserver_unique_identifier: randomText(),
      ...kept?.properties,
    },
    passwordHash: kept?.passwordHash ?? '',
    root: createChannel(0, null, {}),
    channels: new Map(),
    clients: new Map(),
    serverGroups: kept?.serverGroups ?? defaultServerGroups(),
    channelGroups: kept?.channelGroups ?? defaultChannelGroups(),
    people: kept?.people ?? new Map(),
    bans: kept?.bans ?? [],
    privilegeKeys: new Map([[randomText(), ServerGroup.admin]]),
    files,
    transfers: await openTransfers(files, host, filePort),
    isUnclaimed: firstIsAdministrator,
    lastIds: kept?.lastIds ?? { channel: 0, client: 0, person: 0, ban: 0 },
  }
  if (kept) world.root = restoreChannels(world, kept.root, null)
  else addDefaultChannels(world)
  if (hasAdministrator(world)) world.isUnclaimed = false

  if (name !== undefined) world.properties.virtualserver_name = name
  if (password !== undefined) world.passwordHash = passwordHash(password)
  if (maxClients !== undefined) world.properties.virtualserver_maxclients = String(maxClients)
  return world
}

export function hasAdministrator({ people }: World): boolean {
  return [...people.values()].some(({ serverGroups }) => serverGroups.has(ServerGroup.admin))
}

function randomText(): string {
  return randomBytes(20).toString('base64')
}
