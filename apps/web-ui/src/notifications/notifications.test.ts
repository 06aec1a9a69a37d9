// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { connectBridge } from '../testing/bridge.ts'
import { classifyEventLogText, shouldLogEventText } from './event-kinds.ts'
import type { EventKind } from './event-settings.ts'
import { chatMessageMatchesHighlight, readHighlightWords, showOsNotification } from './notify.ts'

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
])('the log line "$text" is of the kind $kind', ({ text, kind }) => {
  expect(classifyEventLogText(text)).toBe(kind)
})

test('people switch off the log lines of a kind', () => {
  localStorage.setItem('brondal.settings.notifications.6.log', 'false')
  expect(['Bob wurde gekickt', 'Bob hat den Server betreten'].map(shouldLogEventText)).toEqual([false, true])
})

test.each([
  { text: 'Hey ADA!', isMeant: true },
  { text: 'Ada2 and _ada', isMeant: false },
  { text: 'we need c++ here', isMeant: true },
  { text: 'ccc', isMeant: false },
  { text: 'Übung macht den Meister', isMeant: true },
])('"$text" concerns us: $isMeant', ({ text, isMeant }) => {
  localStorage.setItem('brondal.settings.chat.highlightWords', 'c++,\n übung ,')
  expect(chatMessageMatchesHighlight(text, readHighlightWords(), 'Ada')).toBe(isMeant)
})
