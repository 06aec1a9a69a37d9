import { randomBytes } from 'node:crypto'
import { listen } from '../storage/record.ts'
import type { Ban, StoppedAttempt } from './bans.ts'
import type { Complaint } from './complaints.ts'
import { ChannelGroup, defaultChannelGroups, defaultServerGroups, ServerGroup } from './default-groups.ts'
import type { LoggedEvent } from './log.ts'
import type { Playlist } from './music.ts'
import type { OfflineMessage } from './offline-messages.ts'
import type { PrivilegeKey } from './privilege-keys.ts'
import { newServerProperties } from './server-properties.ts'
import type { TemporaryPassword } from './temporary-passwords.ts'
import type { CountedKind, Group, Person, Properties, QueryLogin } from './world.ts'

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

export function newLasting(): Lasting {
  const lasting: Lasting = {
    properties: {
      ...newServerProperties(),
      virtualserver_unique_identifier: randomBytes(20).toString('base64'),
    },
    passwordHash: '',
    serverGroups: defaultServerGroups(),
    channelGroups: defaultChannelGroups(),
    people: new Map(),
    bans: [],
    stoppedAttempts: [],
    complaints: [],
    offlineMessages: [],
    temporaryPasswords: [],
    privilegeKeys: new Map(),
    queryLogins: [],
    playlists: new Map(),
    log: [],
    lastIds: {
      channel: 0,
      client: 0,
      person: 0,
      ban: 0,
      serverGroup: ServerGroup.guest,
      channelGroup: ChannelGroup.guest,
      message: 0,
      keyAction: 0,
      playlist: 0,
      song: 0,
      broadcast: 0,
    },
  }
  // Also where nothing is saved: whoever changes what is no record shall notice it in the first test.
  for (const part of Object.values(lasting)) if (part instanceof Map) listen(part, () => {})
  return lasting
}
