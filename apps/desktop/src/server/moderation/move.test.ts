import { expect, test, vi } from 'vitest'
import type { LastConnectParams } from '../../session/model.ts'
import { openServerOperations, refusal } from '../testing.ts'
import { moveClient, moveClients } from './move.ts'

test.each([
  { ids: [3, 3, 0, 5], moved: [3, 5], windows: 1 },
  { ids: [3, 3, 0], moved: [3], windows: 0 },
  { ids: [3, 4, 5], moved: [3, 4], windows: 1 },
])('moving the clients $ids moves $moved', async ({ ids, moved, windows }) => {
  const { session, service, lines } = openServerOperations((line) =>
    line.includes('=4 ') ? refusal(512, 'gone') : [],
  )
  const opened = vi.spyOn(service, 'beginBulkClientMoveSound').mockReturnValue()
  const closed = vi.spyOn(service, 'scheduleBulkMoveSoundFlush').mockReturnValue()
  const moving = moveClients(session, ids, 'ch-7')
  await (ids.includes(4) ? expect(moving).rejects.toThrow('gone') : moving)
  expect(lines).toEqual(moved.map((id) => `clientmove clid=${id} cid=7`))
  expect([opened.mock.calls.length, closed.mock.calls.length]).toEqual([windows, windows])
})

test('the password of a channel is remembered only when the own client moves', async () => {
  const { session, model } = openServerOperations()
  model.lastConnectParams = {} as LastConnectParams
  await moveClient(session, 5, 'ch-7', 'secret')
  expect(model.lastConnectParams.channelPassword).toBeUndefined()
  await moveClient(session, 1, 'ch-7', 'secret')
  expect(model.lastConnectParams.channelPassword).toEqual({ channelId: 7n, password: 'secret' })
  await expect(moveClient(session, 5, 'lobby')).rejects.toThrow('Ungültiger Channel')
})
