import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { ConnectionState, ConnectRequest } from '@brondal/shared/connect/records.ts'
import type { ForumBadge } from '@brondal/shared/forum/records.ts'
import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import type { NativeProtocolClient } from '../../protocol/client.ts'
import type { StoredIdentity } from '../../protocol/identity/ts-identity.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { ChannelMap } from './channel-map.ts'
import type { VoiceEngine } from './voice-engine.ts'
import { WeighedMap } from './weighed-map.ts'

/** One channel known to the session. `order` is the id of the sibling directly before it, 0 for the first. */
export type ChannelEntry = {
  id: bigint
  parentID: bigint
  order: bigint
  password: boolean
  name: string
  description: string
  neededTalkPower: number
  iconId: number
  /** Every property that the server sent for the channel. */
  raw: NotifyRow
}

/** One client in view. A `channelID` of 0 is not known yet. */
export type ClientEntry = {
  id: number
  channelID: bigint
  nickname: string
  uid: string
  serverGroups: string[]
  type: number
  talkPower: number
  isTalker: boolean
  talkRequest: boolean
  talkRequestMessage: string
  iconId: number
  channelGroupId: number
  away: boolean
  awayMessage: string
  channelCommander: boolean
  country: string
}

export type GroupEntry = {
  name: string
  iconId: number
  sortId: number
  /** 0 shows no name in the tree, 1 puts it before the nickname, 2 after it. */
  nameMode: number
  type: number
  savedb: boolean
}

export type ClientVisualState = {
  talking: boolean
  inputMuted: boolean
  outputMuted: boolean
  cameraLive: boolean
  screenLive: boolean
  whispering: boolean
}

/** The forum account as the server checks it: what is claimed, its signature, and the key of whoever may claim it. */
export type ForumHandshakeIdentity = { data: string; proof: string; loginKey: string }

/** What an automatic reconnect needs to bring the tab back as it was. */
export type LastConnectParams = {
  request: ConnectRequest
  identity: StoredIdentity
  forumIdentity?: ForumHandshakeIdentity
  serverNickname?: string
  forumBadges?: ForumBadge[]
  /** By channel: those with which people have entered it, and those that they have given it themselves. */
  channelPasswords?: ReadonlyMap<bigint, string>
  /** What people call the channel that they come back to. */
  channelName?: string
  /** Asked before each attempt: overnight the server may have moved, and the proof of an account expires. */
  renew?(last: LastConnectParams): Promise<LastConnectParams>
}

/**
 * What a session knows of its server and of itself. Everybody reads it; each field is written by the part or subject
 * that its comment or name tells, and `clearRemoteState` forgets what belongs to one connection. Entries of the maps are
 * replaced, never changed: the channel maps share them.
 */
export type SessionModel = {
  state: ConnectionState
  /** The server gives no sign of life. What people say now, nobody hears. */
  isServerSilent: boolean
  /** The line was dead, or the computer asleep. What the server says now may have happened long ago. */
  isBehind: boolean
  /** The client of the current connection: work that began with another one ends when it sees that. */
  client: NativeProtocolClient | null
  /** Null while voices take the way through the pages. */
  nativeVoice: VoiceEngine | null
  /** Raised by every connect and disconnect: an older connect that sees a newer number gives up. */
  connectGeneration: number
  connectedAddress: string
  /** Aborted as soon as the connection has ended, and with it what subjects keep of it. */
  connection: AbortController
  /** What subjects keep by client id. The entries of somebody who leaves go. */
  keptByClient: Set<Map<number, unknown>>
  lastConnectParams: LastConnectParams | null
  serverInfo: ServerInfo | null

  tree: TreeNode[]
  selectedNodeId: string | null
  channelMap: ChannelMap<ChannelEntry>
  /** True once the server's first channel list is complete. */
  channelsInitialized: boolean
  clientMap: WeighedMap<number, ClientEntry>
  clientProperties: WeighedMap<number, NotifyRow>
  clientVisualState: WeighedMap<number, ClientVisualState>
  clientRecordingState: Map<number, boolean>
  musicClientIds: Set<number>
  queryClientIds: Set<number>
  unresolvedClientChannels: Set<number>
  serverGroups: WeighedMap<number, GroupEntry>
  channelGroups: WeighedMap<number, GroupEntry>
  serverProperties: NotifyRow
  /** The licence kind from the server's first packet, until its properties bring their own. */
  earlyLicenseId: number
  ownChannelId: bigint | null
  /** The server has let people in elsewhere than they have asked for. Nobody hears them until that is settled. */
  isUnsettled: boolean

  /** The user's own choice for this tab: a reconnect applies it again. */
  away: boolean
  awayMessage: string

  /** What the own client may do; -1 is without limit. */
  neededPermissionsById: Map<number, number>
  neededPermissionsByName: Map<string, number>
  permissionIdToName: Map<number, string>
}

export function createSessionModel(): SessionModel {
  return {
    state: 'disconnected',
    isServerSilent: false,
    isBehind: false,
    client: null,
    nativeVoice: null,
    connectGeneration: 0,
    connectedAddress: '',
    connection: new AbortController(),
    keptByClient: new Set(),
    lastConnectParams: null,
    serverInfo: null,
    tree: [],
    selectedNodeId: null,
    channelMap: new ChannelMap(),
    channelsInitialized: false,
    clientMap: new WeighedMap(),
    clientProperties: new WeighedMap(),
    clientVisualState: new WeighedMap(),
    clientRecordingState: new Map(),
    musicClientIds: new Set(),
    queryClientIds: new Set(),
    unresolvedClientChannels: new Set(),
    serverGroups: new WeighedMap(),
    channelGroups: new WeighedMap(),
    serverProperties: {},
    earlyLicenseId: 0,
    ownChannelId: null,
    isUnsettled: false,
    away: false,
    awayMessage: '',
    neededPermissionsById: new Map(),
    neededPermissionsByName: new Map(),
    permissionIdToName: new Map(),
  }
}
