import { randomBytes } from 'node:crypto'
import { listen } from '@brondal/serving/records/record.ts'
import type { Lasting } from '../records/lasting.ts'
import { ChannelGroup, defaultChannelGroups, defaultServerGroups, ServerGroup } from './default-groups.ts'
import { newServerProperties } from './server-properties.ts'

/** What a new server remembers. */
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
