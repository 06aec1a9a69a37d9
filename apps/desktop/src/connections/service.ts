import type { Application } from '../application/application.ts'
import { forumOf } from '../forum/service.ts'
import { identitiesOf } from '../identity/identity-service.ts'
import { serverNicknamesOf } from '../server-nicknames/service.ts'
import { voipBlacklistOf } from '../voip-blacklist/blacklist.ts'
import { createAudio } from './audio.ts'
import { createAway } from './away.ts'
import { createConnect } from './connect.ts'
import { type RegistryCore, Tabs } from './core.ts'
import { createDisconnect } from './disconnect.ts'
import { createEvents } from './events.ts'
import { createHandlers } from './handlers.ts'
import type { ConnectionService } from './operations.ts'
import { createPins } from './pins.ts'
import { createQuitMessage } from './quit-message.ts'
import { createTabs } from './tabs.ts'

/** The registry of server tabs, made of all its subjects. There is one for the life of the process. */
export function createConnectionService(
  application: Application,
  needs: Pick<RegistryCore, 'broadcast' | 'followers'>,
): ConnectionService {
  const service = {} as ConnectionService
  const core: RegistryCore = {
    ...needs,
    identities: identitiesOf(application),
    forum: forumOf(application),
    serverNicknames: serverNicknamesOf(application),
    voipBlacklist: voipBlacklistOf(application),
    settingsFolder: application.settingsFolder,
    tabs: new Tabs(),
    service,
  }
  const operations: ConnectionService = {
    ...createConnect(core),
    ...createDisconnect(core),
    ...createQuitMessage(core),
    ...createTabs(core),
    ...createEvents(core),
    ...createPins(core),
    ...createAudio(core),
    ...createAway(core),
    ...createHandlers(),
  }
  return Object.assign(service, operations)
}
