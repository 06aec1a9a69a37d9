import type { NotifyRow } from '../protocol/rows.ts'
import { createClientProperties } from '../session/clients/properties.ts'
import { createEventLog } from '../session/event-log/log.ts'
import { createMovementLog } from '../session/event-log/movements.ts'
import { createGuards } from '../session/guards.ts'
import { createChannelModel } from '../session/model/channels.ts'
import { createClientModel } from '../session/model/clients.ts'
import { createServerProperties } from '../session/model/server-properties.ts'
import { createNotifyCollector } from '../session/notify-collector.ts'
import { createTestClient, createTestCore, type TestAnswer } from '../session/testing.ts'
import { createChannelJoin } from './channels/join.ts'
import { createChannelMove } from './channels/move.ts'
import { createChat } from './chat/messages.ts'
import { createModeration } from './clients/move-kick-ban.ts'
import { createOwnClient } from './clients/own-client.ts'
import { createClientDetails } from './info/client-details.ts'
import { createServerEdit } from './info/server-edit.ts'
import { createSidePanel } from './info/side-panel.ts'

/** The server operations of a connected session, over its real model. The own client has the id 1. */
export function openServerOperations(answer?: TestAnswer) {
  const sounds: string[] = []
  const log: string[] = []
  const nothing = () => {}
  const core = createTestCore({
    emitEventLog: (text) => log.push(text),
    emitSound: (key) => sounds.push(key),
    requestTreeRebuild: nothing,
    rebuildTree: nothing,
    clearChannelTreeBatch: nothing,
    setSelfChannelSwitchUntil: nothing,
    beginBulkClientMoveSound: nothing,
    scheduleBulkMoveSoundFlush: nothing,
    noteControlCommandTimeout: nothing,
    handleClientRecordingFlag: nothing,
  })
  for (const create of [
    ...[createGuards, createEventLog, createMovementLog, createNotifyCollector],
    ...[createChannelModel, createClientModel, createClientProperties, createServerProperties],
    ...[createChannelJoin, createChannelMove, createSidePanel, createServerEdit, createClientDetails],
    ...[createChat, createOwnClient, createModeration],
  ]) {
    Object.assign(core.service, create(core))
  }
  const client = createTestClient({ id: 1, answer })
  Object.assign(core.model, { client, state: 'connected' })

  return {
    ...core,
    sounds,
    log,
    lines: client.lines,
    addChannels(...rows: NotifyRow[]) {
      core.service.captureChannelListEntry(rows)
      core.service.markChannelListFinished()
    },
    addClients: (...rows: NotifyRow[]) => rows.forEach(core.service.captureClientEntry),
  }
}

/** What the server says when it refuses a command. */
export const refusal = (id: number, message: string) => Object.assign(new Error(message), { id })
