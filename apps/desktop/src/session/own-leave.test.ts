import { expect, test, vi } from 'vitest'
import type { NotifyRow } from '../protocol/rows.ts'
import { createAccessors } from './accessors.ts'
import type { LastConnectParams } from './model.ts'
import { createOwnLeave } from './own-leave.ts'
import { createTestClient, createTestCore } from './testing.ts'

/** A connected session hears why it is no longer on the server. */
function leave(given: { [key: string]: string | undefined }) {
  const row = given as NotifyRow
  const told: string[] = []
  const sounds: string[] = []
  const client = createTestClient()
  client.disconnect = vi.fn(async () => {})
  const core = createTestCore({
    pushEvent: (text) => told.push(text),
    emitDisconnectSound: (key) => sounds.push(key),
    resolveChannelLogName: (id) => `Channel ${id}`,
    cancelConnect() {},
    stopConnectionKeepalive() {},
    clearRemoteState() {},
    beginReconnect: () => core.service.setState('reconnecting'),
    stopAutoReconnect() {
      core.model.lastConnectParams = null
    },
  })
  Object.assign(core.service, createAccessors(core), createOwnLeave(core))
  const lastConnectParams = {} as LastConnectParams
  Object.assign(core.model, { state: 'connected', client, lastConnectParams, connectedAddress: 'voice' })
  core.service.handleSelfServerLeave(row)
  // The same leave is reported up to three times.
  core.service.handleSelfServerLeave(row)
  return { told, sounds, state: core.model.state, notices: core.sent('connection.disconnected'), client }
}

test.each([
  {
    row: { reasonid: '5' },
    line: 'Sie wurden vom Server gekickt',
    sound: 'server.kicked',
    title: 'Vom Server gekickt',
    state: 'disconnected',
  },
  {
    row: { reasonid: '6', invokername: 'Ada ', reasonmsg: ' spam ' },
    line: '"Ada" hat Sie vom Server gebannt (spam)',
    sound: 'connection.banned',
    title: 'Vom Server gebannt',
    state: 'disconnected',
  },
  {
    row: { reasonid: '3', reasonmsg: '' },
    line: 'Verbindung verloren (timeout).',
    sound: 'connection.disconnected.timeout',
    title: 'Verbindung verloren',
    state: 'reconnecting',
  },
  {
    row: { reasonid: '11', reasonmsg: 'update' },
    line: 'Der Server wurde geschlossen (update).',
    sound: 'connection.disconnected',
    title: 'Server geschlossen',
    state: 'reconnecting',
  },
  {
    row: {},
    line: 'Verbindung vom Server getrennt.',
    sound: 'connection.disconnected',
    title: 'Verbindung getrennt',
    state: 'reconnecting',
  },
])('$line', ({ row, line, sound, title, state }) => {
  const left = leave(row)
  expect(left).toMatchObject({ told: [line], sounds: [sound], state })
  expect(left.notices).toEqual([
    {
      title,
      message: line,
      serverName: 'voice',
      reasonId: Number(row.reasonid ?? -1),
      reconnecting: state === 'reconnecting',
      timestamp: expect.any(Number),
    },
  ])
  expect(left.client.disconnect).toHaveBeenCalledOnce()
})

test.each([
  { row: { invokername: 'Ada', cfid: '7' }, line: '"Ada" hat Sie aus dem Channel gekickt (Channel 7)' },
  { row: { reasonmsg: 'afk' }, line: 'Sie wurden aus dem Channel gekickt (afk)' },
])('a kick out of a channel only tells: $line', ({ row, line }) => {
  const left = leave({ reasonid: '4', ...row })
  expect(left).toMatchObject({ told: [line, line], sounds: [], notices: [], state: 'connected' })
})
