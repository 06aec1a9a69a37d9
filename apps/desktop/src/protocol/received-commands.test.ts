import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createClientEvents } from './client-events.ts'
import { createPendingCommands } from './pending-commands.ts'
import { type ReceivingClient, receiveCommand } from './received-commands.ts'
import type { CommandError } from './server-errors.ts'
import { createTurns } from './turns.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function receivingClient(happened: unknown[] = []) {
  const note =
    (what: string) =>
    (...values: unknown[]) =>
      void happened.push([what, ...values])
  const logger = { info: note('info'), warn: note('warn'), error: note('error') }
  const client: ReceivingClient = {
    pending: createPendingCommands(),
    proofRequest: { wait: async () => [], arrived: note('proof'), fail: note('fail') },
    events: createClientEvents(logger),
    logger,
    own: { clientID: 7, channelID: 0n },
    mayComplain: () => true,
    greeted: note('greeted'),
    accepted: note('accepted'),
    refused: note('refused'),
  }
  const ask = (name: string, options = {}) =>
    client.pending.run(name, { timeoutMs: 1_000, ...options }, () => {})
  const receive = (command: string, rows: Record<string, unknown>[]) =>
    createTurns().add(receiveCommand(client, command, rows))
  return { client, ask, receive, happened }
}

test('every row is heard, whoever stumbles over one', async () => {
  const { client, ask, receive, happened } = receivingClient()
  const heard: unknown[] = []
  client.events.on('commandReceived', (command, row) => {
    heard.push([command, row, client.own.channelID])
    if (row.clid !== '8') throw new Error('stumbled')
  })
  receive('notifycliententerview', [{ clid: 7, ctid: 5 }, { clid: 0 }, { clid: 8, ctid: 6 }])
  expect(heard).toEqual([
    ['notifycliententerview', { clid: '7', ctid: '5' }, 5n],
    ['notifycliententerview', { clid: '0', ctid: '5' }, 5n],
    ['notifycliententerview', { clid: '8', ctid: '6' }, 5n],
  ])
  const complaint = ['error', 'native event commandReceived handler failed', new Error('stumbled')]
  expect(happened).toEqual([complaint, complaint])

  // The session reads from the error row which file a command was about, so the command must still be known.
  const reply = ask('ftdeletefile', { fileName: 'a.txt', filePath: '/docs/a.txt' })
  receive('error', [{ id: 2568, msg: 'no', failed_permid: 9, extra_msg: ' why ', return_code: 'nc-1' }])
  expect(heard.at(-1)).toMatchObject(['error', { name: 'a.txt', path: '/docs/a.txt' }, 5n])
  const error = (await reply.catch((reason) => reason)) as CommandError
  expect({ ...error, message: error.message }).toEqual({
    message: 'no (a.txt)',
    id: 2568,
    name: 'a.txt',
    path: '/docs/a.txt',
    failedPermId: 9,
    extraMsg: 'why',
  })
})

test('rows go to the command that they answer, else to the oldest of their name', async () => {
  const { ask, receive } = receivingClient()
  const replies = [ask('channellist'), ask('clientlist'), ask('channellist')]
  receive('channellist', [{ cid: 1 }, { cid: 2, return_code: 'nc-3' }, { cid: 3 }])
  receive('anything', [{ clid: 4, return_code: 'nc-2' }])
  for (const code of ['nc-1', 'nc-2', 'nc-3']) receive('error', [{ id: 0, return_code: code }])
  expect(await Promise.all(replies)).toEqual([
    [{ cid: '1' }, { cid: '3' }],
    [{ clid: '4', return_code: 'nc-2' }],
    [{ cid: '2', return_code: 'nc-3' }],
  ])
})

test('a transfer ends with its own start notification, whichever comes first', async () => {
  const { ask, receive } = receivingClient()
  const start = (id: number, key: string) => receive('notifystartdownload', [{ clientftfid: id, ftkey: key }])
  const succeed = (code: string) => receive('error', [{ id: 0, return_code: code }])

  const late = ask('ftinitdownload', { clientTransferId: '1', timeoutMs: 10 })
  const timedOut = expect(late).rejects.toMatchObject({ key: 'commandError.timeout' })
  await vi.advanceTimersByTimeAsync(10)
  await timedOut

  const replies = [2, 3, 4].map((id) => ask('ftinitdownload', { clientTransferId: String(id) }))
  succeed('nc-2')
  start(1, 'of the one given up')
  start(3, 'third')
  start(2, 'second')
  succeed('nc-3')
  receive('notifystartdownload', [{ ftkey: 'without an id' }])
  succeed('nc-4')
  const keys = (await Promise.all(replies)).map(([row]) => row?.ftkey)
  expect(keys).toEqual(['second', 'third', 'without an id'])
  expect(vi.getTimerCount()).toBe(0)
})
