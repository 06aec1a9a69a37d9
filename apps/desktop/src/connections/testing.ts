import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { EventChannel, EventPayload } from '@brondal/shared/messages/index.ts'
import { ChatService } from '../chat/history.ts'
import { IdentityService } from '../identity/identity-service.ts'
import type { Broadcast } from './core.ts'
import { serverTabRequests } from './forward/requests.ts'
import { createConnectionService } from './service.ts'

export type TestRegistry = ReturnType<typeof openTestRegistry>

/** The whole registry with its chat, as the application has it. It notes what the windows would hear. */
export function openTestRegistry(settingsFolder = mkdtempSync(join(tmpdir(), 'registry-'))) {
  const events: { event: EventChannel; payload: unknown }[] = []
  const broadcast: Broadcast = (event, payload) => events.push({ event, payload })
  const identities = new IdentityService(settingsFolder)
  const connections = createConnectionService({ identities, broadcast, settingsFolder })
  const chat = new ChatService(connections, broadcast)
  connections.onEventLog((text, level, connectionId) => chat.appendServerLog(text, connectionId, level))

  return {
    settingsFolder,
    identities,
    connections,
    chat,
    events,
    requests: serverTabRequests(connections, chat),
    /** Connects the active tab, or a new one, and answers the tab's id. */
    async enter(server: { port: number }, options: { newTab?: boolean; privilegeKey?: string } = {}) {
      await connections.connect({ address: `127.0.0.1:${server.port}`, nickname: 'Ada', ...options })
      return connections.getActiveConnectionId()!
    },
    sent: <Channel extends EventChannel>(event: Channel) =>
      events.filter((sent) => sent.event === event).map(({ payload }) => payload as EventPayload<Channel>),
    async close() {
      await connections.shutdown()
      rmSync(settingsFolder, { recursive: true, force: true })
    },
  }
}
