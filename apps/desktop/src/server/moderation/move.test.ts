/*
 * Checks moves of one and of several clients: who is asked for, when the loop stops, and which
 * error people read in the end. The server is played by a function that refuses chosen client ids.
 * The sound methods are replaced by spies, so that only their calls count.
 */
import { expect, test, vi } from 'vitest'
import type { LastConnectParams } from '../../session/model/model.ts'
import { openServerOperations, refusal } from '../testing.ts'
import { moveClient, moveClients } from './move.ts'

const GONE = 512
const FORBIDDEN = 2568
const FULL = 777

/**
 * `refused` maps client ids to server error ids, and `asked` lists the clients for whom a command
 * must go out, in order. `windows` is how often the shared sound is opened and closed, once unless
 * told otherwise, and `told` is the message of the expected rejection.
 */
type Row = {
  when: string
  ids: number[]
  refused?: Record<number, number>
  asked: number[]
  windows?: number
  told?: string
}

test.each<Row>([
  { when: 'some ids are none', ids: [3, 3, 0, 5], asked: [3, 5] },
  { when: 'only one person is meant', ids: [3, 3, 0], asked: [3], windows: 0 },
  { when: 'somebody has left', ids: [3, 4, 5], refused: { 4: GONE }, asked: [3, 4, 5] },
  {
    when: 'some are protected',
    ids: [3, 4, 5, 6],
    refused: { 3: FORBIDDEN, 4: GONE, 5: FORBIDDEN },
    asked: [3, 4, 5, 6],
    told: 'Keine Berechtigung, Eve und Bob zu verschieben.',
  },
  {
    when: 'people may move only themselves',
    ids: [1, 3, 4],
    refused: { 3: GONE, 4: FORBIDDEN },
    asked: [1, 3, 4],
    told: `refused with ${FORBIDDEN}`,
  },
  {
    when: 'all have left',
    ids: [3, 4],
    refused: { 3: GONE, 4: GONE },
    asked: [3, 4],
    told: `refused with ${GONE}`,
  },
  {
    when: 'the channel is full',
    ids: [3, 4, 5],
    refused: { 4: FULL },
    asked: [3, 4],
    told: `refused with ${FULL}`,
  },
])('several people are moved when $when', async ({ ids, refused = {}, asked, windows = 1, told }) => {
  // Reads the client id from the command line to find its refusal; ids that are not listed
  // succeed.
  const { session, service, lines, addClients } = openServerOperations((line) => {
    const id = refused[Number(/clid=(\d+)/.exec(line)?.[1])]
    return id ? refusal(id, `refused with ${id}`) : []
  })
  addClients({ clid: '3', client_nickname: 'Eve' }, { clid: '5', client_nickname: 'Bob' })
  const opened = vi.spyOn(service, 'beginBulkClientMoveSound').mockReturnValue()
  const closed = vi.spyOn(service, 'scheduleBulkMoveSoundFlush').mockReturnValue()
  const moving = moveClients(session, ids, 'ch-7')
  // Without a rejection the answer counts the moved: three asked and one gone make 2.
  if (told) await expect(moving).rejects.toThrow(told)
  else expect(await moving).toBe(asked.length - Object.keys(refused).length)
  expect(lines).toEqual(asked.map((id) => `clientmove clid=${id} cid=7`))
  // Both counts must match even when the move fails halfway, or the sound window would stay open.
  expect([opened.mock.calls.length, closed.mock.calls.length]).toEqual([windows, windows])
})

test('the password of a channel is remembered only when the own client moves', async () => {
  const { session, model } = openServerOperations()
  // Gives the password a place to be kept; client 1 below is the own one.
  model.lastConnectParams = {} as LastConnectParams
  await moveClient(session, 5, 'ch-7', 'secret')
  expect(model.lastConnectParams.channelPasswords).toBeUndefined()
  await moveClient(session, 1, 'ch-7', 'secret')
  expect(model.lastConnectParams.channelPasswords).toEqual(new Map([[7n, 'secret']]))
  await expect(moveClient(session, 5, 'lobby')).rejects.toThrow('Ungültiger Channel')
})
