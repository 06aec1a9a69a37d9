import { setTimeout as delay } from 'node:timers/promises'
import { treePatch } from '@brondal/shared/channel-tree/patch.ts'
import { newClientEntry } from '../src/session/clients/entry.ts'
import type { SessionModel } from '../src/session/model/model.ts'
import { createSession } from '../src/session/service.ts'
import { createTestClient } from '../src/session/testing.ts'
import { rebuildTree } from '../src/session/tree/rebuild.ts'

const CHANNELS = 2_000
const CLIENTS = 10_000
const TALKERS = 50
const PACKET_EVERY_MS = 20
const TALK_MS = 800
const LISTEN_MS = 5_000
const ROUNDS = 30

export default async function measure() {
  let send = () => {}
  const session = createSession({ connectionId: '', broadcast: () => send() })
  const { model, service } = session
  fillServer(model)

  const fullTree = quickestMs(() => {
    // Without the trees before, every node is made anew.
    model.connection = new AbortController()
    rebuildTree(session)
  })
  const wholeAsText = quickestMs(() => JSON.stringify(model.tree))

  const sentBytes: number[] = []
  let sent = model.tree
  send = () => {
    // Only what changed goes to the pages.
    sentBytes.push(JSON.stringify(treePatch(sent, model.tree)).length)
    sent = model.tree
  }
  const startedAt = performance.now()
  const cpu = process.cpuUsage()
  while (performance.now() - startedAt < LISTEN_MS) {
    for (let talker = 1; talker <= TALKERS; talker++) {
      // Each starts and stops at another moment.
      const isTalking = Math.trunc((performance.now() + talker * 31) / TALK_MS) % 2 === 0
      if (isTalking) service.markClientTalking(talker)
    }
    await delay(PACKET_EVERY_MS)
  }
  const { user, system } = process.cpuUsage(cpu)
  const elapsedMs = performance.now() - startedAt
  model.connection.abort()

  return [
    { name: 'one full tree', value: fullTree, unit: 'ms', aim: 'under 25' },
    { name: 'the same as text for the pages', value: wholeAsText, unit: 'ms' },
    {
      name: `trees while ${TALKERS} people talk`,
      value: (sentBytes.length / elapsedMs) * 1_000,
      unit: 'a second',
      aim: 'no more than 5',
    },
    {
      name: 'their cost, with what is sent',
      value: ((user + system) / 1_000 / elapsedMs) * 100,
      unit: '% of a core',
      aim: 'under 10',
    },
    { name: 'sent for each of them', value: Math.max(...sentBytes) / 1_000, unit: 'kB at most' },
  ]
}

/** People share a channel with those whose ids follow theirs, as in a full lobby, and stand in no order. */
function fillServer(model: SessionModel): void {
  model.client = createTestClient()
  model.ownChannelId = 1n
  model.channelsInitialized = true
  model.serverProperties = { virtualserver_unique_identifier: 'c2VydmVy' }
  for (const id of [6, 7, 8]) {
    const group = { name: `Group ${id}`, iconId: id * 100, sortId: id, nameMode: 0, type: 1, savedb: true }
    model.serverGroups.set(id, group)
    model.channelGroups.set(id, group)
  }
  for (let id = 1; id <= CHANNELS; id++) {
    const parentID = id % 10 === 1 ? 0n : BigInt(id - ((id - 1) % 10))
    const order = id % 10 === 1 ? Math.max(0, id - 10) : id % 10 === 2 ? 0 : id - 1
    const raw = { channel_maxclients: '-1', channel_flag_maxclients_unlimited: '1' }
    const properties = { password: false, description: '', neededTalkPower: 0, iconId: 0, raw }
    model.channelMap.set(BigInt(id), {
      id: BigInt(id),
      parentID,
      order: BigInt(order),
      name: `Channel ${id}`,
      ...properties,
    })
  }
  for (let id = 1; id <= CLIENTS; id++) {
    model.clientMap.set(id, {
      ...newClientEntry(id),
      channelID: BigInt(id <= 100 ? 1 : (id % CHANNELS) + 1),
      nickname: `Person ${(id * 7_919) % CLIENTS}`,
      uid: `${id}=`,
      serverGroups: ['6', '7'],
      channelGroupId: 8,
    })
    model.clientProperties.set(id, { clid: String(id), client_servergroups: '6,7', client_country: 'DE' })
  }
}

/** The machine does other things too: its best round shows what the work itself takes. */
function quickestMs(work: () => void): number {
  const times = Array.from({ length: ROUNDS }, () => {
    const start = performance.now()
    work()
    return performance.now() - start
  })
  return Math.min(...times)
}
