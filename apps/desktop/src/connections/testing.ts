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
import type { Application } from '../application/application.ts'
import { forumOf } from '../forum/service.ts'
import { plainStore } from '../forum/testing.ts'
import { identitiesOf } from '../identity/identity-service.ts'
import { type AnyHandler, answer } from '../session/answer.ts'
import type { AppServices } from '../session/subject.ts'
import { allSaved } from '../settings/save-json.ts'
import { FOLLOWERS, HANDLERS } from '../subjects.ts'
import type { Tell } from '../windows/broadcast.ts'
import { openTab } from './open-tab.ts'
import { createRegistry, createService } from './service.ts'

export type TestRegistry = ReturnType<typeof openTestRegistry>

/** The whole registry with everybody who follows it, as the application has it. It notes what the windows would hear. */
export function openTestRegistry(settingsFolder = mkdtempSync(join(tmpdir(), 'registry-'))) {
  const events: { event: EventChannel; payload: unknown }[] = []
  const tell: Tell = (event, payload) => events.push({ event, payload })
  const application: Application = {
    settingsFolder,
    secretStore: Promise.resolve(plainStore),
    ending: new AbortController().signal,
    atEnd() {},
    async quit() {},
  }
  const registry = createRegistry(application, { broadcast: tell, followers: FOLLOWERS })
  const connections = Object.assign(createService(registry), {
    /** Without a server. */
    openTab: () => openTab(registry),
  })
  const services: AppServices = Object.assign(application, {
    connection: connections,
    windows: {} as AppServices['windows'],
  })
  const asker = { window: null, gone: application.ending, tell, application: services }

  return {
    /** Without windows. */
    application: services,
    settingsFolder,
    identities: identitiesOf(application),
    forum: forumOf(application),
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
