import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import type { ForumService } from '../forum/service.ts'
import type { IdentityService } from '../identity/identity-service.ts'
import type { ServerNicknameService } from '../server-nicknames/service.ts'
import type { SessionFollower } from '../session/followers.ts'
import type { TabSession } from '../session/session.ts'
import type { VoipBlacklistService } from '../voip-blacklist/blacklist.ts'
import type { Tell } from '../windows/broadcast.ts'
import type { ConnectionService } from './operations.ts'

/** One server tab. Its session lives as long as it does, through all its connections. */
export type Tab = {
  id: string
  session: TabSession
  loggedState?: ConnectionState
  /** How the server was called when it last said so. */
  names?: { label: string; address: string }
  /** The newest connect that people asked for here, until it has ended. The next one waits for that. */
  connecting?: { host: string; ended: Promise<void> }
  /** While people look for another server and are still on this one. Aborted when they stay. */
  staying?: AbortController
  /** Aborted as soon as the tab is to close, while its session still says goodbye. */
  closing: AbortController
}

/** The open tabs by their ids, in the order in which people see them. */
export class Tabs extends Map<string, Tab> {
  active: Tab | null = null
}

/** What every subject of the registry is built on. A subject reaches another one only through `service`. */
export type RegistryCore = {
  tabs: Tabs
  broadcast: Tell
  identities: IdentityService
  forum: Pick<ForumService, 'ensureFreshHandshakeIdentity' | 'getBadges' | 'onChanged'>
  serverNicknames: Pick<
    ServerNicknameService,
    'tryResolveForConnect' | 'touch' | 'distrustAddress' | 'failure'
  >
  voipBlacklist: Pick<VoipBlacklistService, 'findVerdict'>
  settingsFolder: string
  /** Whoever follows the session of each tab. */
  followers: readonly SessionFollower[]
  service: ConnectionService
}
