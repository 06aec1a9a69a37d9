import { expect, test } from 'vitest'
import { createSessionModel } from '../model/model.ts'
import { createTestClient, createTestSession } from '../testing.ts'
import { clearRemoteState } from './reset.ts'

test('the server is forgotten, the choices of the user stay, and the pages see an empty tree', () => {
  const session = createTestSession()
  const { model, hear, service } = session
  const survivors = {
    state: 'reconnecting' as const,
    client: createTestClient({ id: 5 }),
    connectGeneration: 3,
    connectedAddress: 'voice',
    away: true,
    awayMessage: 'Tea',
  }
  Object.assign(model, survivors)
  hear('initserver', { lt: '1' })
  hear('channellist', { cid: '7' })
  hear('channellistfinished')
  hear('notifycliententerview', { clid: '5', ctid: '7' })
  const steps: unknown[] = []
  service.onOwnTalkingChanged((isTalking) => steps.push(isTalking))
  service.markClientTalking(5)
  // Nobody whom the end wakes up finds an empty model.
  model.connection.signal.addEventListener('abort', () => steps.push(`${model.clientMap.size} client`))

  clearRemoteState(session)
  expect(model).toEqual({ ...createSessionModel(), ...survivors })
  expect(steps).toEqual([true, '1 client', false])
  expect(session.sent('connection.treeChanged').at(-1)).toEqual([])
})
