import { join } from 'node:path'
import { isLoopback } from '@brondal/serving/addresses.ts'
import { createNetworkBudgets } from '@brondal/serving/networks.ts'
import { createBudgets } from '@brondal/shared/budget.ts'
import { createTurns } from './command-queue.ts'
import { createFileStore } from './files/store.ts'
import { openTransfers } from './files/transfers.ts'
import { folderVault, memoryVault } from './files/vault.ts'
import { addBot, restoreBots } from './music/bots.ts'
import { passwordHash } from './passwords.ts'
import { noFileTraffic } from './records/file-traffic.ts'
import { KeyAct } from './records/privilege-key.ts'
import { type Kept, restoreChannels } from './storage/kept-world.ts'
import { createStudio } from './studio/studio.ts'
import { createRelay } from './video/relay.ts'
import { createVoice } from './voice-thread/start.ts'
import { joinHalves } from './world/bans.ts'
import { createChannel } from './world/channels.ts'
import { addDefaultChannels } from './world/default-channels.ts'
import { ServerGroup, VIDEO } from './world/default-groups.ts'
import { newLasting } from './world/lasting.ts'
import { hasAdministrator } from './world/people.ts'
import { permissionsFrom } from './world/permissions.ts'
import { addPrivilegeKey, administratorKey } from './world/privilege-keys.ts'
import type { World } from './world/world.ts'

export type WorldOptions = {
  /** The port for files. Without one, or with 0, the server takes a free port. */
  filePort?: number
  /** This and the next two are for a new server: later, what people have set holds. */
  name?: string
  password?: string
  maxClients?: number
  /** Hears which of these three the server has otherwise. */
  stays?(what: string[]): void
  /** There is another key that makes an administrator, also of somebody whom the server keeps out. */
  newKey?: boolean
  /** Where the server keeps its state and files. Without one, it forgets everything when it closes. */
  folder?: string
  /** The first identity becomes administrator. Only on this computer, and there unless told otherwise. */
  firstIsAdministrator?: boolean
  /** A new server gets a music bot, which is its first client. */
  jukebox?: boolean
  /** A new server is in the public list until an administrator takes it off. */
  isPublic?: boolean
}

/** The world as a former server has left it, or a new one. */
export async function openWorld(options: WorldOptions, host: string, kept?: Kept): Promise<World> {
  const { folder, filePort, firstIsAdministrator = isLoopback(host) } = options
  const vault = folder ? await folderVault(join(folder, 'files')) : memoryVault()
  const files = createFileStore(vault, kept?.files)

  const world: World = {
    ...newLasting(),
    ...kept,
    startedAt: performance.now(),
    isReachable: !isLoopback(host),
    root: createChannel(0, null, {}),
    channels: new Map(),
    clients: new Map(),
    unheardKicks: [],
    files,
    transfers: await openTransfers(files, host, filePort),
    fileTraffic: noFileTraffic(),
    musicBots: new Map(),
    studio: createStudio(),
    voice: createVoice(),
    broadcasts: new Map(),
    relay: createRelay(),
    turn: createTurns(),
    // A school has as much at once as 48 people, and lastingly as much as eight who never rest.
    commands: createNetworkBudgets(48, 1.3),
    // With 50 people, less than half of a line of 20 Mbit/s, and twice what they write on a quick evening.
    copies: createBudgets(20_000, 20_000),
    newChannels: createNetworkBudgets(100, 0.5),
    // A whole office comes back at once, and people mistype.
    logins: createNetworkBudgets(300, 1),
    shortVisits: createNetworkBudgets(15, 0.25),
    guesses: createNetworkBudgets(10, 0.1),
    isUnclaimed: firstIsAdministrator,
  }
  world.properties = { ...newLasting().properties, ...kept?.properties }
  world.lastIds = { ...newLasting().lastIds, ...kept?.lastIds }
  if (kept) {
    restoreChannels(world, kept)
    const staying = whatStays(world, options)
    if (staying.length > 0) options.stays?.(staying)
    // Temporary channels have gone with the last server.
    for (const { channelId } of files.all()) {
      if (channelId !== 0 && !world.channels.has(channelId)) void files.remove(channelId, '/')
    }
  } else {
    setUp(world, options)
    const musicRoom = addDefaultChannels(world)
    if (options.jukebox) addBot(world, musicRoom, null)
    if (options.isPublic) world.properties.virtualserver_weblist_enabled = '1'
  }
  // It was kept before there were pictures.
  if (kept && kept.lastIds?.broadcast === undefined) letEveryoneShare(world)
  restoreBots(world, Object.values(kept?.bots ?? {}))
  world.bans = joinHalves(world.bans)
  for (const [token, { isOwners }] of world.privilegeKeys) if (isOwners) world.privilegeKeys.delete(token)
  if (hasAdministrator(world)) world.isUnclaimed = false
  else if (!administratorKey(world)) addAdministratorKey(world)
  if (options.newKey) addAdministratorKey(world, true)
  return world
}

function setUp(world: World, { name, password, maxClients }: WorldOptions): void {
  if (name !== undefined) world.properties.virtualserver_name = name
  if (password !== undefined) world.passwordHash = passwordHash(password)
  if (maxClients !== undefined) world.properties.virtualserver_maxclients = String(maxClients)
}

function whatStays(world: World, { name, password, maxClients }: WorldOptions): string[] {
  const { virtualserver_name, virtualserver_maxclients } = world.properties
  const asked = [
    ['name', name, virtualserver_name],
    ['password', password && passwordHash(password), world.passwordHash],
    ['number of places', maxClients?.toString(), virtualserver_maxclients],
  ] as const
  return asked.filter(([, wanted, has]) => wanted !== undefined && wanted !== has).map(([what]) => what)
}

function letEveryoneShare({ serverGroups, properties }: World): void {
  const everyone = serverGroups.get(Number(properties.virtualserver_default_server_group))
  if (everyone) everyone.permissions = new Map([...permissionsFrom(VIDEO), ...everyone.permissions])
}

function addAdministratorKey(world: World, isOwners = false): void {
  addPrivilegeKey(world, {
    gives: { type: KeyAct.joinGroup, id1: ServerGroup.admin, id2: 0 },
    description: 'Makes an administrator',
    actions: [],
    isOwners,
  })
}
