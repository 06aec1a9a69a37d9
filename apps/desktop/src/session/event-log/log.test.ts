import type { EventKind, EventLogLevel } from '@brondal/shared/event-log/records.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { createTestSession, type TestSession } from '../testing.ts'
import { invokerLink } from './client-link.ts'
import { pushConnectServerMessages } from './log.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

type Log = TestSession['service']
test.each<{ push(log: Log, text: string): void; level: EventLogLevel; quietMs: number }>([
  { push: (log, text) => log.pushEvent(text, 'error'), level: 'error', quietMs: 2_000 },
  { push: (log, text) => log.pushEvent(text, 'warn'), level: 'warn', quietMs: 0 },
  { push: (log, text) => log.pushConnectionLog(text), level: 'system', quietMs: 750 },
])('a line of level $level is told again after $quietMs ms', ({ push, level, quietMs }) => {
  const followed: string[] = []
  const { service, sent } = createTestSession([{ lineLogged: (_, { text }) => followed.push(text) }])
  const say = () => push(service, 'Ada left')
  say()
  if (quietMs) {
    vi.advanceTimersByTime(quietMs - 1)
    say()
    expect(followed).toHaveLength(1)
    vi.advanceTimersByTime(1)
  }
  say()
  expect(followed).toEqual(['Ada left', 'Ada left'])
  expect(sent('connection.eventLogged')).toMatchObject(Array(2).fill({ text: 'Ada left', level }))
})

test('a clock that is set back silences nobody', () => {
  const { service, sent } = createTestSession()
  service.pushConnectionLog('Ada came')
  vi.setSystemTime(Date.now() - 3_600_000)
  for (const name of ['Bob', 'Eve']) service.pushConnectionLog(`${name} came`)
  expect(sent('connection.eventLogged')).toHaveLength(3)
})

test('only lines that may name clients do, and a flood of them ends', () => {
  const { service, sent } = createTestSession()
  const link = '[URL=client://5/ada=~Ada]Ada[/URL]'
  service.pushFailure('connection.disconnectFailed', new Error(`no\n${link} left`))
  for (let visitor = 0; visitor < 1_100; visitor++) service.pushConnectionLog(`${link} came ${visitor}`)
  service.logSystem('Still here')
  const lines = sent('connection.eventLogged').map(({ text }) => text)
  expect(lines).toHaveLength(1_002)
  expect([0, 1, -1].map((at) => lines.at(at))).toEqual([
    'Fehler beim Trennen: no Ada left',
    `${link} came 0`,
    'Still here',
  ])
})

type Line = { text: string; level: EventLogLevel; kind: EventKind }
const connected: Line = { text: 'Verbunden zu Server: "Home"', level: 'system', kind: 'connected' }
const said = (text: string): Line => ({ text, level: 'info', kind: 'server-message' })
test.each<{ properties: NotifyRow; lines: Line[] }>([
  { properties: {}, lines: [connected] },
  {
    properties: { virtualserver_hostmessage: ' Maintenance ', virtualserver_hostmessage_mode: '1' },
    lines: [said('Maintenance'), connected],
  },
  {
    properties: {
      virtualserver_hostmessage: 'Maintenance',
      virtualserver_hostmessage_mode: '0',
      virtualserver_welcomemessage: 'Welcome',
    },
    lines: [said('Welcome'), connected],
  },
])('a server with $properties greets with $lines', ({ properties, lines }) => {
  const session = createTestSession()
  pushConnectServerMessages(session, properties, 'Home')
  expect(session.sent('connection.eventLogged')).toMatchObject(lines)
})

test('lines name whoever did something', () => {
  const row = { invokerid: '-1', invokername: ' [x] Ada ', invokeruid: ' ada= ' }
  expect(invokerLink(row)).toBe('[URL=client://0/ada=~x%20Ada]x Ada[/URL]')
  expect(invokerLink({ invokerid: '5', invokername: ' ' })).toBe('')
})
