import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { createTestClient, createTestSession } from '../testing.ts'
import { handleProtocolDisconnected } from './connection-loss.ts'
import { stopAutoReconnect } from './reconnect.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A connected session hears why it is no longer on the server. */
function leave(row: NotifyRow) {
  const session = createTestSession()
  const { model, sent } = session
  const client = createTestClient({ id: 1 })
  client.disconnect = vi.fn(async () => {})
  Object.assign(model, { state: 'connected', client, lastConnectParams: {}, connectedAddress: 'voice' })
  session.hear('notifyclientleftview', { clid: '1', ...row })
  const { state } = model
  if (state !== 'connected') {
    // The connection itself ends a moment later. That is no news.
    handleProtocolDisconnected(session, client)
    stopAutoReconnect(session)
  }
  expect(vi.getTimerCount()).toBe(0)
  return {
    state,
    client,
    lines: sent('connection.eventLogged').map(({ text }) => text),
    sounds: sent('connection.soundTriggered').map(({ key }) => key),
    notices: sent('connection.disconnected'),
  }
}

test.each<{ row: NotifyRow; line: string; sound: string; title: string; reconnecting: boolean }>([
  {
    row: { reasonid: '5' },
    line: 'Sie wurden vom Server gekickt',
    sound: 'server.kicked',
    title: 'Vom Server gekickt',
    reconnecting: false,
  },
  {
    row: { reasonid: '6', invokername: 'Ada ', reasonmsg: ' spam ' },
    line: '"Ada" hat Sie vom Server gebannt (spam)',
    sound: 'connection.banned',
    title: 'Vom Server gebannt',
    reconnecting: false,
  },
  {
    row: { reasonid: '3', reasonmsg: '' },
    line: 'Verbindung verloren (timeout).',
    sound: 'connection.disconnected.timeout',
    title: 'Verbindung verloren',
    reconnecting: true,
  },
  {
    row: { reasonid: '11', reasonmsg: 'update' },
    line: 'Der Server wurde geschlossen (update).',
    sound: 'connection.disconnected',
    title: 'Server geschlossen',
    reconnecting: true,
  },
  {
    row: {},
    line: 'Verbindung vom Server getrennt.',
    sound: 'connection.disconnected',
    title: 'Verbindung getrennt',
    reconnecting: true,
  },
])('$line', ({ row, line, sound, title, reconnecting }) => {
  const left = leave(row)
  expect(left).toMatchObject({
    state: reconnecting ? 'reconnecting' : 'disconnected',
    lines: [line, ...(reconnecting ? ['Wiederverbindung in 5 Sekunden.'] : [])],
    sounds: [sound],
  })
  expect(left.notices).toEqual([
    {
      title,
      message: line,
      serverName: 'voice',
      reasonId: Number(row.reasonid ?? -1),
      reconnecting,
      timestamp: expect.any(Number),
    },
  ])
  expect(left.client.disconnect).toHaveBeenCalledOnce()
})

test.each<{ row: NotifyRow; line: string }>([
  { row: { invokername: 'Ada', cfid: '7' }, line: '"Ada" hat Sie aus dem Channel gekickt (Channel 7)' },
  { row: { reasonmsg: 'afk' }, line: 'Sie wurden aus dem Channel gekickt (afk)' },
])('a kick out of a channel only tells: $line', ({ row, line }) => {
  const left = leave({ reasonid: '4', ...row })
  expect(left).toMatchObject({ lines: [line], sounds: [], notices: [], state: 'connected' })
})
