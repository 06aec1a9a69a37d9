import type { Budget } from '@brondal/shared/budget.ts'
import type { Link } from '@brondal/voice-link/link.ts'
import type { FileStore } from '../files/store.ts'
import type { Transfers } from '../files/transfers.ts'
import type { Studio } from '../studio/studio.ts'
import type { Broadcast } from '../video/broadcasts.ts'
import type { Relay } from '../video/relay.ts'
import type { LineFigures } from '../voice-thread/messages.ts'
import type { Voice } from '../voice-thread/start.ts'
import type { FileTraffic, MonthOfFiles } from './file-traffic.ts'
import type { Lasting } from './lasting.ts'
import type { MusicBot, Playlist } from './music.ts'
import type { Permissions } from './permissions.ts'
import type { PrivateLine } from './private-lines.ts'

/** Protocol keys to texts, as clients get to read them. */
export type Properties = Record<string, string>

/** What outlasts the server, if the channel is permanent. */
export type KeptChannel = {
  id: number
  properties: Readonly<Properties>
  passwordHash: string
  permissions: Permissions
  messages: readonly Message[]
  /** The database id of whoever has made it. The server's own have 0. */
  makerId: number
}

export type Channel = KeptChannel & {
  /** Only the root, which stands for the server itself, has none. */
  parent: Channel | null
  /** In the order in which people see them. */
  children: Channel[]
  clients: Set<Client>
  /** Runs while a temporary channel stands empty. */
  removal?: NodeJS.Timeout | undefined
}

export type Message = { timestamp: number; senderName: string; senderUid: string; text: string }

export type Group = { id: number; name: string; type: number; permissions: Permissions }

/** What the server remembers of an identity from one visit to the next. */
export type Person = {
  databaseId: number
  uid: string
  nickname: string
  description: string
  avatar: string
  createdAt: number
  lastConnectedAt: number
  connections: number
  lastAddress: string
  fileTraffic: MonthOfFiles
  serverGroups: Set<number>
  channelGroups: Map<number, number>
  permissions: Permissions
  /** What holds for this person in single channels alone. */
  channelPermissions: Map<number, Permissions>
}

/** A tool's login, which nothing here answers yet. */
export type QueryLogin = { name: string; uid: string }

export type Traffic = Link['traffic']
/** How a connection stood at some second. */
type Measurement = { traffic: Traffic; files: FileTraffic; pingMs: number }

/** Someone who is on the server now. */
export type Client = {
  id: number
  person: Person
  channel: Channel
  properties: Properties
  subscriptions: Set<Channel>
  /** Also to channels that are yet to come. */
  subscribesToAll: boolean
  /** Channels that it does not have the power to view. */
  hidden: Set<Channel>
  /** Bots and playlists of whose changes it wants to hear. */
  follows: Set<Client | Playlist>
  /** The rights that it has heard of, by their names. */
  toldRights: Map<string, number>
  /** Music bots have none, nor do clients that a test has put on the server. */
  link: Link | null
  /** What its program calls the computer that it runs on. Nobody checks it. */
  hwid: string
  address: string
  /** The address of the server by which it came. */
  reaches: string
  connectedAt: number
  lastActiveAt: number
  /** What others have lately written to it alone. */
  privateLines: PrivateLine[]
  reportedLoss: Properties
  /** Of its datagrams, once it has some. */
  lossShares: LineFigures['lossShares'] | undefined
  fileTraffic: FileTraffic
  /** Of the last minute. */
  measurements: Measurement[]
}

export type World = Lasting & {
  startedAt: number
  /** Whether others than the people at this computer can connect. */
  isReachable: boolean
  root: Channel
  channels: Map<number, Channel>
  clients: Map<number, Client>
  /** By their database ids. */
  musicBots: Map<number, MusicBot>
  studio: Studio
  voice: Voice
  /** What people show each other now, by the number that it has for clients. */
  broadcasts: Map<number, Broadcast>
  relay: Relay
  files: FileStore
  transfers: Transfers
  /** Of everybody since the start. */
  fileTraffic: FileTraffic
  /** What is left of the logins, short visits and wrong passwords that somebody may have: see `spenderOf`. */
  logins(spender: string): Budget
  shortVisits(spender: string): Budget
  guesses(spender: string): Budget
  /** Whether the first identity that comes from this computer becomes administrator. */
  isUnclaimed: boolean
}

export type CountedKind =
  | 'channel'
  | 'client'
  | 'person'
  | 'ban'
  | 'serverGroup'
  | 'channelGroup'
  | 'message'
  | 'keyAction'
  | 'playlist'
  | 'song'
  | 'broadcast'

export function nextId(world: World, kind: CountedKind): number {
  world.lastIds[kind] += 1
  return world.lastIds[kind]
}
