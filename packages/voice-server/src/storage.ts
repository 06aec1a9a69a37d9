import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { keepInFile } from '@brondal/serving/kept-file.ts'
import type { StoredFile } from './files/store.ts'
import { type KeptBot, keptBots } from './music/bots.ts'
import { lifetimeOf } from './world/channel-lifetime.ts'
import { createChannel } from './world/channels.ts'
import { GroupType } from './world/default-groups.ts'
import { newPerson } from './world/people.ts'
import type { Channel, World } from './world/world.ts'

type KeptChannel = Pick<Channel, 'id' | 'properties' | 'passwordHash' | 'permissions' | 'messages'> & {
  children: KeptChannel[]
  makerId?: number
}
/** What outlasts the server, besides channels and files. */
const LASTING = [
  ...(['properties', 'passwordHash', 'serverGroups', 'channelGroups', 'people', 'lastIds'] as const),
  ...(['privilegeKeys', 'temporaryPasswords', 'queryLogins', 'bans', 'stoppedAttempts'] as const),
  ...(['complaints', 'offlineMessages', 'log', 'playlists'] as const),
] as const
export type Lasting = Pick<World, (typeof LASTING)[number]>
/** An older server has written less. */
type Kept = Partial<Lasting> & { root: KeptChannel; files: StoredFile[]; bots?: KeptBot[] }

const SAVE_EVERY_MS = 30_000

export async function readKept(folder: string): Promise<Kept | undefined> {
  try {
    return completed(JSON.parse(await readFile(join(folder, 'server.json'), 'utf8'), reviveCollections))
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
    throw error
  }
}

function completed(kept: Kept): Kept {
  for (const [uid, person] of kept.people ?? []) kept.people!.set(uid, { ...newPerson(uid), ...person })
  for (const groups of [kept.serverGroups, kept.channelGroups]) {
    for (const [id, group] of groups ?? [])
      groups!.set(id, { ...group, type: group.type ?? GroupType.normal })
  }
  const bans = (kept.bans ?? []).map((ban) => ({
    ...ban,
    invokerUid: ban.invokerUid ?? '',
    createdAt: ban.createdAt ?? 0,
  }))
  return { ...kept, bans }
}

/** Writes the world down whenever it has changed. Returns how to end that, with a last writing. */
export function keepWorld(world: World, folder: string): () => Promise<void> {
  const keep = keepInFile(join(folder, 'server.json'), () =>
    JSON.stringify(keptPart(world), flattenCollections),
  )
  const save = async () => {
    const clearAway = world.files.takeLeftOver()
    // On a full disk the list may need the room of what it no longer names.
    await keep().catch(() => clearAway().then(keep))
    await clearAway()
  }
  const timer = setInterval(() => {
    save().catch((error) => console.warn('[voice-server] not saved:', error))
  }, SAVE_EVERY_MS)
  return () => {
    clearInterval(timer)
    return save()
  }
}

export function restoreChannels(world: World, kept: KeptChannel, parent: Channel | null): Channel {
  const channel = createChannel(kept.id, parent, kept.properties)
  const { passwordHash, permissions, messages, makerId = 0 } = kept
  Object.assign(channel, { passwordHash, permissions, messages, makerId })
  channel.children = kept.children.map((child) => restoreChannels(world, child, channel))
  if (parent) world.channels.set(channel.id, channel)
  return channel
}

function keptPart(world: World): Kept {
  const lasting: Partial<Lasting> = Object.fromEntries(LASTING.map((key) => [key, world[key]]))
  return { ...lasting, root: keptChannel(world.root), files: world.files.all(), bots: keptBots(world) }
}

/** Only permanent channels outlast the server. */
function keptChannel({
  id,
  properties,
  passwordHash,
  permissions,
  messages,
  makerId,
  children,
}: Channel): KeptChannel {
  const lasting = children.filter((child) => lifetimeOf(child) === 'permanent').map(keptChannel)
  return { id, properties, passwordHash, permissions, messages, makerId, children: lasting }
}

function flattenCollections(_key: string, value: unknown): unknown {
  if (value instanceof Map) return { map: [...value] }
  return value instanceof Set ? { set: [...value] } : value
}

function reviveCollections(
  _key: string,
  value: { map?: [unknown, unknown][]; set?: unknown[] } | null,
): unknown {
  if (Array.isArray(value?.map)) return new Map(value.map)
  return Array.isArray(value?.set) ? new Set(value.set) : value
}
