// @vitest-environment jsdom
import { formatClientChatTag } from '@brondal/shared/chat/client-link.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { connectBridge } from '../testing/bridge.ts'
import { connectToBoth } from '../testing/two-servers.ts'
import { classifyEventLogText, shouldLogEvent } from './event-kinds.ts'
import type { EventKind } from './event-settings.ts'
import { showOsNotification } from './notify.ts'

const show = vi.fn()
beforeEach(() => {
  localStorage.clear()
  show.mockClear()
  vi.stubGlobal('Notification', Object.assign(show, { permission: 'granted' }))
})
afterEach(() => {
  vi.unstubAllGlobals()
  window.location.hash = ''
})

type Case = {
  kind: EventKind
  hasFocus: boolean
  stored?: Record<string, string>
  route?: string
  told: ('flash' | 'notify')[]
}
test.each<Case>([
  { kind: 'poke', hasFocus: true, told: ['flash', 'notify'] },
  { kind: 'chat', hasFocus: true, told: [] },
  { kind: 'chat', hasFocus: false, told: ['notify'] },
  { kind: 'connected', hasFocus: false, told: ['notify'] },
  { kind: 'chat', hasFocus: false, stored: { '2.notify': 'yes', '2.focus': '1' }, told: ['flash'] },
  { kind: 'disconnect', hasFocus: true, told: ['flash', 'notify'] },
  { kind: 'poke', hasFocus: false, route: '#channel-tree', told: [] },
])('$kind tells by $told (focus: $hasFocus)', async ({ kind, hasFocus, stored = {}, route = '', told }) => {
  for (const [name, value] of Object.entries(stored))
    localStorage.setItem(`brondal.settings.notifications.${name}`, value)
  window.location.hash = route
  const { invoke } = connectBridge()
  vi.spyOn(document, 'hasFocus').mockReturnValue(hasFocus)
  await showOsNotification('Title', 'Body', kind)
  expect([invoke.mock.calls.length > 0, show.mock.calls.length > 0]).toEqual([
    told.includes('flash'),
    told.includes('notify'),
  ])
})

test.each([
  { text: 'Versuche zum Server auf voice.example zu verbinden', kind: 'connecting' },
  { text: 'Bob wurde vom Server gekickt.', kind: 'moved-kicked' },
  { text: 'Bob hat die Verbindung verloren (Timeout)', kind: 'disconnect' },
  { text: 'Bob hat den Server betreten', kind: null },
  { text: 'Somebody will enter your channel', kind: 'view-enter-channel' },
  { text: 'Somebody will enter', kind: 'view-enter' },
  { text: 'Shutdown of the server', kind: null },
])('the log line "$text" is of the kind $kind', ({ text, kind }) => {
  expect(classifyEventLogText(text)).toBe(kind)
})

test('a very long line is classified at once', () => {
  const before = process.threadCpuUsage()
  for (const word of ['server ', 'versuche ', 'channel ']) classifyEventLogText(word.repeat(50_000))
  expect(process.threadCpuUsage(before).user).toBeLessThan(1_000_000)
})

test('people switch off the log lines of a kind', () => {
  localStorage.setItem('brondal.settings.notifications.6.log', 'false')
  expect([classifyEventLogText('Bob wurde gekickt')!, 'poke' as const].map(shouldLogEvent)).toEqual([
    false,
    true,
  ])
})

test('an event that people do not want in the log still notifies them', async () => {
  localStorage.setItem('brondal.settings.notifications.8.log', 'false')
  const { emit, state } = await connectToBoth()
  emit('connection.eventLogged', {
    ...{ id: 'log-1', timestamp: 1, text: 'Der Server schließt', level: 'system' },
    kind: 'server-closed',
  })
  await soon(() => expect(show).toHaveBeenCalledOnce())
  expect(state().eventLog).toEqual([])
})

test('a notification says what a line says, and leads to it', async () => {
  const { invoke } = connectBridge()
  const notification = new EventTarget()
  show.mockImplementation(function create() {
    return notification
  })
  vi.spyOn(document, 'hasFocus').mockReturnValue(true)
  const open = vi.fn()
  const line = `${formatClientChatTag(5, 'Bob', 'bob=')} left\nfor good`
  await showOsNotification('Home', line, 'chat', { open, name: 'home', isOutOfSight: true })
  const expected = { body: 'Bob left for good', tag: 'home', icon: expect.stringContaining('logo') }
  expect(show).toHaveBeenCalledExactlyOnceWith('Home', expect.objectContaining(expected))
  notification.dispatchEvent(new Event('click'))
  expect(open).toHaveBeenCalledOnce()
  expect(invoke).toHaveBeenCalledWith('app.showMainWindow', undefined)
})
