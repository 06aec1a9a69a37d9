import type { FileStore } from '../files/store.ts'
import type { Transfers } from '../files/transfers.ts'
import type { Link } from '../link/link.ts'
import type { Permissions } from './permissions.ts'

/** Protocol keys to texts, as clients get to read them. */
export type Properties = Record<string, string>

export type Channel = {
  id: number
  /** Only the root, which stands for the server itself, has none. */
  parent: Channel | null
  /** In the order in which people see them. */
  children: Channel[]
  properties: Properties
  passwordHash: string
  permissions: Permissions
  clients: Set<Client>
  messages: Message[]
  /** Runs while a temporary channel stands empty. */
  removal?: NodeJS.Timeout
}

export type Message = { timestamp: number; senderName: string; senderUid: string; text: string }

export type Group = { id: number; name: string; permissions: Permissions }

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
  serverGroups: Set<number>
  channelGroups: Map<number, number>
  permissions: Permissions
}

export type Traffic = Link['traffic']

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
  /** Clients that a test has put on the server have none. */
  link: Link | null
  address: string
  connectedAt: number
  lastActiveAt: number
  reportedLoss: Properties
  trafficEachSecond: Traffic[]
}

export type Ban = {
  id: number
  uid?: string
  address?: string
  reason: string
  invokerName: string
  /** Milliseconds since the epoch. */
  until: number
}

export type World = {
  startedAt: number
  properties: Properties
  passwordHash: string
  root: Channel
  channels: Map<number, Channel>
  clients: Map<number, Client>
  serverGroups: Map<number, Group>
  channelGroups: Map<number, Group>
  people: Map<string, Person>
  bans: Ban[]
  /** Privilege keys that nobody has used yet, each with the server group that it gives. */
  privilegeKeys: Map<string, number>
  files: FileStore
  transfers: Transfers
  /** Whether the first identity that comes from this computer becomes administrator. */
  isUnclaimed: boolean
  lastIds: Record<'channel' | 'client' | 'person' | 'ban', number>
}

export function nextId(world: World, kind: keyof World['lastIds']): number {
  world.lastIds[kind] += 1
  return world.lastIds[kind]
}
