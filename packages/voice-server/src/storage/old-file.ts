import { record } from '@brondal/serving/records/record.ts'
import { fromText } from '@brondal/serving/records/text.ts'
import { keyOf, type StoredFile } from '../files/store.ts'
import type { KeptBot } from '../music/bots.ts'
import type { KeptChannel } from '../records/kept-channel.ts'
import type { Lasting } from '../records/lasting.ts'
import { GroupType } from '../world/default-groups.ts'
import { newPerson } from '../world/people.ts'
import type { Kept } from './kept-world.ts'

type NestedChannel = KeptChannel & { children: NestedChannel[] }
/** The first servers have written less than later ones. */
type OldFile = Partial<Lasting> & { root: NestedChannel; files: StoredFile[]; bots?: KeptBot[] }

/** What a server has kept that had no database yet. */
export function readOld(text: string): Kept {
  const { root, files, bots = [], ...old } = fromText(text) as OldFile
  complete(old)
  for (const part of Object.values(old) as unknown[]) {
    if (part instanceof Map) for (const [key, value] of part) part.set(key, record(value))
  }
  const all = withDescendants(root)
  return {
    ...old,
    root: recordOf(root),
    channels: new Map(all.slice(1).map((channel) => [channel.id, recordOf(channel)])),
    tree: Object.fromEntries(all.map(({ id, children }) => [id, children.map((child) => child.id)])),
    files: new Map(files.map((file) => [keyOf(file), file])),
    bots: Object.fromEntries(bots.map((bot) => [bot.uid, bot])),
  }
}

const recordOf = ({ children, ...channel }: NestedChannel): KeptChannel => record(channel)

function complete({ people, serverGroups, channelGroups, bans = [] }: Partial<Lasting>): void {
  for (const [uid, person] of people ?? []) people!.set(uid, { ...newPerson(uid), ...person })
  for (const group of [...(serverGroups?.values() ?? []), ...(channelGroups?.values() ?? [])])
    group.type ??= GroupType.normal
  for (const ban of bans) {
    ban.invokerUid ??= ''
    ban.createdAt ??= 0
  }
}

function withDescendants(channel: NestedChannel): NestedChannel[] {
  return [channel, ...channel.children.flatMap(withDescendants)]
}
