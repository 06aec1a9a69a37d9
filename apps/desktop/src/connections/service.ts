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
export function createConnectionService(needs: Omit<RegistryCore, 'tabs' | 'service'>): ConnectionService {
  const service = {} as ConnectionService
  const core: RegistryCore = { ...needs, tabs: new Tabs(), service }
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
