import type { Ban, StoppedAttempt } from './ban.ts'
import type { Complaint } from './complaint.ts'
import type { Group } from './group.ts'
import type { LoggedEvent } from './logged-event.ts'
import type { OfflineMessage } from './offline-message.ts'
import type { Person } from './person.ts'
import type { Playlist } from './playlist.ts'
import type { PrivilegeKey } from './privilege-key.ts'
import type { Properties } from './properties.ts'
import type { QueryLogin } from './query-login.ts'
import type { TemporaryPassword } from './temporary-password.ts'

/**
 * What outlasts the server, besides channels, files and music bots. All that is added here is saved by itself, within a
 * second of each change. What changes in a map is a `record`; what is in a list is replaced instead.
 */
export type Lasting = {
  properties: Properties
  passwordHash: string
  serverGroups: Map<number, Group>
  channelGroups: Map<number, Group>
  people: Map<string, Person>
  bans: readonly Ban[]
  stoppedAttempts: readonly StoppedAttempt[]
  complaints: readonly Complaint[]
  offlineMessages: readonly OfflineMessage[]
  temporaryPasswords: readonly TemporaryPassword[]
  /** Those that nobody has used yet, by what people type. */
  privilegeKeys: Map<string, PrivilegeKey>
  queryLogins: readonly QueryLogin[]
  playlists: Map<number, Playlist>
  log: readonly LoggedEvent[]
  lastIds: Record<CountedKind, number>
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
