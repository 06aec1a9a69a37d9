import { expect, test } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { newClientEntry } from '../../session/clients/entry.ts'
import { openServerOperations } from '../testing.ts'
import { readTextMessage } from './text-messages.ts'

/** The own client is 1. Of Ada (5) the unique id is known, of Bob (6) it is not. */
function receive(row: NotifyRow, ownChannelId: bigint | null = 8n) {
  const { session, model } = openServerOperations()
  model.ownChannelId = ownChannelId
  model.clientMap.set(5, { ...newClientEntry(5), uid: 'a /=' })
  model.clientMap.set(6, newClientEntry(6))
  return readTextMessage(session, row)
}

test.each<{ row: NotifyRow; goesTo?: string; own?: boolean }>([
  { row: { targetmode: '1', invokerid: '5', target: '1' }, goesTo: 'pm-uid-a%20%2F%3D' },
  { row: { targetmode: '1', invokerid: '6', invokeruid: ' bob ', target: '1' }, goesTo: 'pm-uid-bob' },
  { row: { targetmode: '1', invokerid: '6', target: '1' }, goesTo: 'pm-6' },
  {
    row: { targetmode: '1', invokerid: '1', invokeruid: 'me', target: '5' },
    goesTo: 'pm-uid-a%20%2F%3D',
    own: true,
  },
  { row: { targetmode: '1', invokerid: '1', invokeruid: 'me', target: '6' }, goesTo: 'pm-6', own: true },
  { row: { targetmode: '1', invokerid: '1', target: '1' } },
  { row: { targetmode: '2', invokerid: '5', cid: '7', target: '9' }, goesTo: 'ch-7' },
  { row: { targetmode: '2', invokerid: '5', cid: '0', target: '9' }, goesTo: 'ch-9' },
  { row: { targetmode: '2', invokerid: '1', target: '0' }, goesTo: 'ch-8', own: true },
  { row: { targetmode: '3', invokerid: '5' }, goesTo: 'server-root' },
  { row: { targetmode: '4', invokerid: '5' } },
  { row: {} },
])('a message with $row goes to $goesTo', ({ row, goesTo, own = false }) => {
  const message = receive(row)
  expect(message && { goesTo: message.channelId, own: message.own }).toEqual(goesTo && { goesTo, own })
})

test('a message keeps its author and the time of the server', () => {
  const row = { targetmode: '2', msg: ' [b]Hi[/b]' }
  const ada = { invokerid: '5', invokername: '', timestamp: '1700000000123' }
  expect(receive({ ...row, ...ada }, null)).toEqual({
    channelId: 'server-root',
    author: '',
    text: ' [b]Hi[/b]',
    own: false,
    targetMode: 2,
    authorClid: 5,
    authorUid: 'a /=',
    timestamp: 1_700_000_000_123,
  })
  expect(receive(row)).toEqual({
    channelId: 'ch-8',
    author: 'Unbekannt',
    text: ' [b]Hi[/b]',
    own: false,
    targetMode: 2,
    timestamp: expect.any(Number),
  })
})

test('a message from no day that there is counts as one of today', () => {
  for (const timestamp of ['99999999999999999', '-5', 'x']) {
    const message = receive({ targetmode: '3', timestamp })!
    expect(Math.abs(message.timestamp - Date.now())).toBeLessThan(60_000)
  }
})
