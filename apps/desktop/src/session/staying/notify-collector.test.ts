import { expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { createTestClient, createTestSession, type TestAnswer } from '../testing.ts'

/** A connected session whose server answers as `answer` says, and may tell something before it does. */
function connectedSession(answer: TestAnswer) {
  const session = createTestSession()
  const client = createTestClient({ answer })
  Object.assign(session.model, { client, state: 'connected' })
  return { ...session, client }
}

const refusal = (id: number) => Object.assign(new Error('refused'), { id })
const status = { return_code: 'nc-1', id: '0', msg: 'ok' }
const ban = { banid: '1', reason: 'noise' }

test.each<{
  when: string
  told?: [command: string, row: NotifyRow][]
  answer?: Awaited<ReturnType<TestAnswer>>
  rows: unknown
}>([
  {
    when: 'as notifications',
    told: [
      ['notifybanlist', ban],
      ['notifybanlist', ban],
    ],
    answer: [status],
    rows: [ban],
  },
  { when: 'with its reply', answer: [ban], rows: [ban] },
  { when: 'both ways', told: [['notifybanlist', ban]], answer: [{ banid: '2' }], rows: [ban] },
  { when: 'without a row', told: [['notifyclientmoved', { clid: '1' }]], answer: [status], rows: [] },
  { when: 'as an error', told: [['notifybanlist', ban]], answer: refusal(1281), rows: [ban] },
  {
    when: 'without a name',
    told: [
      ['banid=1', { reason: 'noise' }],
      ['', { clid: '1' }],
    ],
    rows: [ban],
  },
])('the answer to a query may come $when', async ({ told = [], answer = [], rows }) => {
  const { service, hear } = connectedSession(() => {
    for (const news of told) hear(...news)
    return answer
  })
  expect(
    await service.execCommandCollectingNotifies(
      'banlist',
      {},
      { notifications: ['notifybanlist', '=banid'] },
    ),
  ).toEqual(rows)
})

test('a query fails with what the server says, and leaves the next one alone', async () => {
  let failure: Error = refusal(2568)
  const { service, model, hear } = connectedSession(() => {
    hear('banlist', ban)
    return failure
  })
  const ask = (swallowEmpty?: boolean) =>
    service.execCommandCollectingNotifies('banlist', {}, { switches: ['x'], timeoutMs: 5, swallowEmpty })
  await expect(ask()).rejects.toBe(failure)
  failure = new Error('Command timeout: banlist')
  await expect(ask()).rejects.toBe(failure)
  failure = refusal(1281)
  await expect(ask(false)).rejects.toBe(failure)
  expect(await ask()).toEqual([ban])
  model.state = 'reconnecting'
  await expect(ask()).rejects.toThrow('Nicht mit einem Server verbunden')
})

test('queries that wait for the same notification each get their own answer', async () => {
  const { service, client, model, hear } = connectedSession(async (line) => {
    await null
    hear('notifychannelinfo', { cid: line.slice(-1) })
    return []
  })
  const ask = (cid: number) =>
    service.execCommandCollectingNotifies('channelinfo', { cid }, { notifications: ['notifychannelinfo'] })
  expect(await Promise.all([ask(1), ask(2), ask(3)])).toEqual([
    [{ cid: '1' }],
    [{ cid: '2' }],
    [{ cid: '3' }],
  ])

  const queued = [ask(4), ask(5)]
  model.client = createTestClient()
  await expect(queued[1]).rejects.toThrow('Nicht mit einem Server verbunden')
  expect(client.lines).not.toContain('channelinfo cid=5')
})

test('our own servers are asked about several groups at once, and each answer finds its question', async () => {
  const { service, client, hear } = connectedSession((line) => {
    const rows = [
      { sgid: '7', cldbid: '6' },
      { sgid: '6', cldbid: '7' },
    ]
    // The first question is answered last.
    if (line.endsWith('7')) for (const row of rows) hear('notifyservergroupclientlist', row)
    return line.endsWith('7') ? [] : new Promise((resolve) => setTimeout(resolve, 5, []))
  })
  Object.assign(client, { isOnOwnServer: true })
  const notifications = ['notifyservergroupclientlist']
  const ask = (sgid: number) =>
    service.execCommandCollectingNotifies('servergroupclientlist', { sgid }, { notifications })
  expect(await Promise.all([ask(6), ask(7)])).toEqual([
    [{ sgid: '6', cldbid: '7' }],
    [{ sgid: '7', cldbid: '6' }],
  ])
})

test('where nobody answers, the eighth question waits no longer than the first', async () => {
  vi.useFakeTimers()
  const { service } = connectedSession(() => new Promise(() => {}))
  const ask = () =>
    service.execCommandCollectingNotifies(
      'getconnectioninfo',
      {},
      { notifications: ['notifyconnectioninfo'], timeoutMs: 2_000 },
    )
  ask()
  const others = Array.from({ length: 7 }, () => expect(ask()).rejects.toThrow('nicht rechtzeitig'))
  await vi.advanceTimersByTimeAsync(2_000)
  await Promise.all(others)
  vi.useRealTimers()
})
