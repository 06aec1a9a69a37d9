import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test } from 'vitest'
import { openServerOperations, openTestServer } from '../testing.ts'
import { captureWatchTogether, sendWatchTogether } from './watch-together.ts'

test('what somebody watches reaches everybody else on the server', async () => {
  const server = await openTestServer()
  const ada = await server.enter('Ada')
  const bob = await server.enter('Bob')
  const status = { status: 'playing', time: 1.5 } as const
  const message = {
    type: 'update-status',
    payload: { videoUrl: 'https://a.example/?v=1 2|3', status },
  } as const
  await sendWatchTogether(ada.session, message)
  await soon(() =>
    expect(bob.sent('media.watchTogetherReceived')).toMatchObject([
      {
        message,
        clientId: ada.service.ownClientId(),
        clientUniqueId: ada.identity.uniqueId,
        clientName: 'Ada',
      },
    ]),
  )
  await server.close()
})

test('only sound messages of somebody come through, and only as many as people need', () => {
  const { session, sent } = openServerOperations()
  const row = { name: 'rizareze-w2g', invokerid: '5', data: '{"type":"player-closed"}' }
  const others = [
    { name: 'other' },
    { invokerid: '0' },
    { invokerid: 'x' },
    { data: '{' },
    { data: '{"type":"format"}' },
    { data: '{"type":"control","payload":{"status":{"status":"paused","time":1e999}}}' },
  ]
  for (const other of others) captureWatchTogether(session, { ...row, ...other })
  expect(sent('media.watchTogetherReceived')).toEqual([])
  for (let count = 0; count < 100; count++) captureWatchTogether(session, row)
  captureWatchTogether(session, { ...row, invokerid: '6' })
  const senders = sent('media.watchTogetherReceived').map(({ clientId }) => clientId)
  expect([senders.length < 30, senders.at(-1)]).toEqual([true, 6])
})
