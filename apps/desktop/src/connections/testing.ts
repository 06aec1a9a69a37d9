import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import {
  type EventChannel,
  type EventPayload,
  operationOf,
  type RequestChannel,
  type RequestInput,
  type RequestReply,
} from '@brondal/shared/messages/index.ts'
import type { RequestOperation } from '@brondal/shared/messages/operation.ts'
import { ForumService } from '../forum/service.ts'
import { plainStore } from '../forum/testing.ts'
import { IdentityService } from '../identity/identity-service.ts'
import { type AnyHandler, answer } from '../requests/answer.ts'
import type { Call } from '../requests/subject.ts'
import { ServerNicknameService } from '../server-nicknames/service.ts'
import { allSaved } from '../settings/save-json.ts'
import { FOLLOWERS, HANDLERS } from '../subjects.ts'
import type { Broadcast } from './core.ts'
import { createConnectionService } from './service.ts'

export type TestRegistry = ReturnType<typeof openTestRegistry>

/** The whole registry with everybody who follows it, as the application has it. It notes what the windows would hear. */
export function openTestRegistry(settingsFolder = mkdtempSync(join(tmpdir(), 'registry-'))) {
  const events: { event: EventChannel; payload: unknown }[] = []
  const broadcast: Broadcast = (event, payload) => events.push({ event, payload })
  const identities = new IdentityService(settingsFolder)
  const forum = new ForumService(settingsFolder, Promise.resolve(plainStore))
  const serverNicknames = new ServerNicknameService(settingsFolder)
  const connections = createConnectionService({
    identities,
    forum,
    serverNicknames,
    broadcast,
    settingsFolder,
    followers: FOLLOWERS,
  })
  const asker = { services: { identities, forum, serverNicknames, connection: connections } } as Call

  return {
    settingsFolder,
    identities,
    forum,
    connections,
    events,
    /** What a page gets that shows this tab, or the active one. */
    async ask<Channel extends RequestChannel>(
      name: Channel,
      payload?: RequestInput<Channel>,
      connectionId: string | null = connections.getActiveConnectionId(),
    ): Promise<RequestReply<Channel>> {
      const handler = HANDLERS[name] as AnyHandler
      return answer(operationOf(name) as RequestOperation, handler, { payload, connectionId }, asker) as never
    },
    /** Connects the active tab, or a new one, and answers the tab's id. */
    async enter(server: { port: number }, options: { newTab?: boolean; privilegeKey?: string } = {}) {
      await connections.connect({ address: `127.0.0.1:${server.port}`, nickname: 'Ada', ...options })
      return connections.getActiveConnectionId()!
    },
    sent: <Channel extends EventChannel>(event: Channel) =>
      events.filter((sent) => sent.event === event).map(({ payload }) => payload as EventPayload<Channel>),
    async close() {
      await connections.shutdown()
      await allSaved()
      rmSync(settingsFolder, { recursive: true, force: true })
    },
  }
}
