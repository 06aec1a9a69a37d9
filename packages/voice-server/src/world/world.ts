import type { Budget, BudgetWithDebts } from '@brondal/shared/budget.ts'
import type { Link } from '@brondal/voice-link/link.ts'
import type { Turns } from '../command-queue.ts'
import type { FileStore } from '../files/store.ts'
import type { Transfers } from '../files/transfers.ts'
import type { FileTraffic } from '../records/file-traffic.ts'
import type { KeptChannel } from '../records/kept-channel.ts'
import type { CountedKind, Lasting } from '../records/lasting.ts'
import type { Person } from '../records/person.ts'
import type { Playlist } from '../records/playlist.ts'
import type { Properties } from '../records/properties.ts'
import type { Studio } from '../studio/studio.ts'
import type { Media } from '../video/messages.ts'
import type { Relay } from '../video/relay.ts'
import type { LineFigures } from '../voice-thread/messages.ts'
import type { Voice } from '../voice-thread/start.ts'
import type { Cause } from './client-rows.ts'
import type { Player } from './music.ts'

export type Channel = KeptChannel & {
  /** Only the root, which stands for the server itself, has none. */
  parent: Channel | null
  /** In the order in which people see them. */
  children: Channel[]
  clients: Set<Client>
  /** Runs while a temporary channel stands empty. */
  removal?: NodeJS.Timeout | undefined
}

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
  /** What it may not have heard yet, the oldest first. */
  unheard: Unheard[]
  reportedLoss: Properties
  /** Of its datagrams, once it has some. */
  lossShares: LineFigures['lossShares'] | undefined
  fileTraffic: FileTraffic
  /** Of the last minute. */
  measurements: Measurement[]
}

/** As much of a client as shows whose something is. */
export type Sender = Pick<Client, 'person' | 'address'>

/** What somebody has said to one client alone, or done with it. */
export type Unheard = {
  at: number
  sender: Sender
  /** Says or does it once more, to the same person with a new connection. */
  again(back: Client): void
  /** What they read if they come back later. */
  text?: string
}

/** A client without a connection that plays its playlist to its channel. */
export type MusicBot = {
  client: Client
  playlist: Playlist
  player: Player
  /** Its channel goes. Where it waits then, nobody has asked for music. */
  retreat(): void
}

export type Broadcast = {
  id: number
  sharer: Client
  channel: Channel
  media: Media
  stream: Stream
  viewers: Set<Client>
  /** Runs while the sharer's page connects anew. */
  ending?: NodeJS.Timeout
}

/** How the sharer's page sends it. */
export type Stream = { ssrc: number; soundSsrc: number; bitrate: number }

export type World = Lasting & {
  startedAt: number
  /** Whether others than the people at this computer can connect. */
  isReachable: boolean
  root: Channel
  channels: Map<number, Channel>
  clients: Map<number, Client>
  /** Who was thrown out and has not been seen to hear of it. */
  unheardKicks: { client: Client; cause: Cause; at: number }[]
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
  /** When the next command of a crowd may be answered. */
  turn: Turns
  /** What is left of the commands, channels, logins, short visits and wrong passwords of somebody: see `spenderOf`. */
  commands(spender: string): Budget
  newChannels(spender: string): Budget
  logins(spender: string): Budget
  shortVisits(spender: string): Budget
  guesses(spender: string): Budget
  /** What others may still get to read of an author, in bytes for each person here: see `bills.ts`. */
  copies(author: string): BudgetWithDebts
  /** Whether the first identity that comes from this computer becomes administrator. */
  isUnclaimed: boolean
}

export function nextId(world: World, kind: CountedKind): number {
  world.lastIds[kind] += 1
  return world.lastIds[kind]
}
