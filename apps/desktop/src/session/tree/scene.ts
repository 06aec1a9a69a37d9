import type { ChannelEntry, GroupEntry } from '../model.ts'

export type Channels = ReadonlyMap<bigint, ChannelEntry>
export type Groups = ReadonlyMap<number, GroupEntry>
export type BadgeImage = { url: string; title: string }

/** What decides how the tree looks, apart from the clients. */
export type TreeScene = {
  serverName: string
  serverUniqueId: string
  serverIconId: number
  channels: Channels
  serverGroups: Groups
  channelGroups: Groups
  clientBadges?: ReadonlyMap<number, BadgeImage[]>
  ownClientId: number
  ownChannelId: bigint | null
  /** Who hears nobody sees nobody talk. */
  isDeafened: boolean
}
