import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { ChannelInfo, UserInfo } from '@brondal/shared/info-panel/records.ts'
import type { BotInfo } from '@brondal/shared/music-bots/records.ts'
import { findChannelOf, isClientTreeNode, isOwnClient, parseClientNumericId } from '../store/walk-tree.ts'

// What the tree alone tells of a node. It is shown until the main process has answered, so the panel is never empty.

const UNKNOWN = '…'

export function optimisticChannelInfo({ id, name, children = [], flags }: TreeNode): ChannelInfo {
  return {
    id,
    name,
    codec: UNKNOWN,
    properties: [],
    topic: '',
    description: '',
    currentClients: children.filter(isClientTreeNode).length,
    maxClients: 'unlimited',
    moderated: flags?.includes('moderated') ?? false,
  }
}

export function optimisticUserInfo(node: TreeNode, tree: TreeNode[]): UserInfo {
  return {
    id: node.id,
    nickname: node.name,
    isOwnClient: isOwnClient(node),
    channelName: findChannelOf(tree, node.id)?.name ?? UNKNOWN,
    ping: null,
    description: '',
    badges: [],
    serverGroups: [],
    country: UNKNOWN,
    version: UNKNOWN,
    onlineSince: UNKNOWN,
    channelGroup: UNKNOWN,
    isRecording: node.flags?.includes('recording') ?? false,
  }
}

/** Its database id is 0, which no real bot has. */
export function optimisticBotInfo({ id, name }: TreeNode): BotInfo {
  return {
    id,
    name,
    status: UNKNOWN,
    volume: 100,
    clientId: parseClientNumericId(id) ?? 0,
    botDatabaseId: 0,
    playerState: 0,
    playlistId: 0,
    replayIndex: 0,
    bufferedIndex: 0,
    maxIndex: 0,
    seekable: false,
    playlist: [],
  }
}
