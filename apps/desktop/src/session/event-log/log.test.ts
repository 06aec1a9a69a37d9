import type { EventKind, EventLogLevel } from '@brondal/shared/event-log/records.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import type { SessionFollower } from '../followers.ts'
import { createTestCore } from '../testing.ts'
import { invokerLink } from './client-link.ts'
import { createEventLog } from './log.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function openLog() {
  const told: [text: string, level: EventLogLevel, kind?: EventKind][] = []
  const follower: SessionFollower = {
    lineLogged: (_session, { text, level, kind }) => told.push(kind ? [text, level, kind] : [text, level]),
  }
  const core = createTestCore({ ownClientId: () => 1 }, [follower])
  Object.assign(core.service, createEventLog(core))
  return { ...core, told }
}

type Log = ReturnType<typeof openLog>['service']
test.each<{ push(log: Log, text: string): void; level: EventLogLevel; quietMs: number }>([
  { push: (log, text) => log.pushEvent(text, 'error'), level: 'error', quietMs: 2_000 },
  { push: (log, text) => log.pushEvent(text, 'warn'), level: 'warn', quietMs: 0 },
  { push: (log, text) => log.pushConnectionLog(text), level: 'system', quietMs: 750 },
])('a line of level $level is told again after $quietMs ms', ({ push, level, quietMs }) => {
  const { service, told, sent } = openLog()
  const say = () => push(service, 'Ada left')
  say()
  if (quietMs) {
    vi.advanceTimersByTime(quietMs - 1)
    say()
    expect(told).toEqual([['Ada left', level]])
    vi.advanceTimersByTime(1)
  }
  say()
  expect(told).toHaveLength(2)
  expect(sent('connection.eventLogged')).toMatchObject(Array(2).fill({ text: 'Ada left', level }))
})

test('only lines that may name clients do, and a flood of them ends', () => {
  const { service, told } = openLog()
  const link = '[URL=client://5/ada=~Ada]Ada[/URL]'
  service.pushFailure('connection.disconnectFailed', new Error(`no\n${link} left`))
  for (let visitor = 0; visitor < 1_100; visitor++) service.pushConnectionLog(`${link} came ${visitor}`)
  service.logSystem('Still here')
  expect(told).toHaveLength(1_002)
  expect([0, 1, -1].map((at) => told.at(at)?.[0])).toEqual([
    'Fehler beim Trennen: no Ada left',
    `${link} came 0`,
    'Still here',
  ])
})

type Line = [text: string, level: EventLogLevel, kind: EventKind]
const connected: Line = ['Verbunden zu Server: "Home"', 'system', 'connected']
test.each<{ properties: NotifyRow; lines: Line[] }>([
  { properties: {}, lines: [connected] },
  {
    properties: { virtualserver_hostmessage: ' Maintenance ', virtualserver_hostmessage_mode: '1' },
    lines: [['Maintenance', 'info', 'server-message'], connected],
  },
  {
    properties: {
      virtualserver_hostmessage: 'Maintenance',
      virtualserver_hostmessage_mode: '0',
      virtualserver_welcomemessage: 'Welcome',
    },
    lines: [['Welcome', 'info', 'server-message'], connected],
  },
])('a server with $properties greets with $lines', ({ properties, lines }) => {
  const { service, told } = openLog()
  service.pushConnectServerMessages(properties, 'Home')
  expect(told).toEqual(lines)
})

test('lines name whoever did something, and the channel where', () => {
  const { service, model } = openLog()
  expect(['1', '5', '0'].map((invokerid) => service.isSelfInvoker({ invokerid }))).toEqual([
    true,
    false,
    false,
  ])
  const row = { invokerid: '-1', invokername: ' [x] Ada ', invokeruid: ' ada= ' }
  expect(invokerLink(row)).toBe('[URL=client://0/ada=~x%20Ada]x Ada[/URL]')
  expect(invokerLink({ invokerid: '5', invokername: ' ' })).toBe('')
  const lounge = { id: 7n, parentID: 0n, order: 0n, password: false, name: 'Lounge', raw: {} }
  model.channelMap.set(7n, { ...lounge, description: '', neededTalkPower: 0, iconId: 0 })
  expect([7n, 8n].map(service.resolveChannelLogName)).toEqual(['Lounge', 'Channel 8'])
})
