import type { ChannelEntry, GroupEntry } from '../model/model.ts'

export type Channels = ReadonlyMap<bigint, ChannelEntry>
export type Groups = ReadonlyMap<number, GroupEntry>

/** What decides how the tree looks, apart from the clients. */
export type TreeScene = {
  serverName: string
  serverUniqueId: string
  serverIconId: number
  channels: Channels
  serverGroups: Groups
  channelGroups: Groups
  ownClientId: number
  ownChannelId: bigint | null
  /** Who hears nobody sees nobody talk. */
  isDeafened: boolean
}
