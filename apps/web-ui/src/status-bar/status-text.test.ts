/*
 * Checks the pure helpers of the status bar without drawing anything: the line of text, the icon
 * for the ping and the length of a marquee pass. The table for the text starts from one connected
 * status, and each case overrides only the fields it names, so a case without shown runs with the
 * default preferences.
 */
import { loadTranslator } from '@brondal/shared/i18n/translator.ts'
import { DEFAULT_STATUS_BAR_DISPLAY_PREFERENCES } from '@brondal/shared/preferences/defaults.ts'
import { expect, test } from 'vitest'
import { passSeconds } from './StatusNewsMarquee.tsx'
import { pingIcon, statusBarText } from './status-text.ts'

const { t } = await loadTranslator('de')
const all = { nickname: true, identity: true, ping: true, connectionQuality: true, serverAddress: true }
const none = { nickname: false, identity: false, ping: false, connectionQuality: false, serverAddress: false }
const status: Parameters<typeof statusBarText>[0] = {
  connectionState: 'connected',
  isSilent: false,
  statusText: '',
  shown: DEFAULT_STATUS_BAR_DISPLAY_PREFERENCES,
  nickname: 'Ada',
  uniqueId: 'q1Zk=',
  pingMs: 23.4,
  serverAddress: 'voice.example',
}

test.each([
  { when: 'people chose nothing', text: 'Verbunden als Ada' },
  { when: 'they want to see all', shown: all, text: 'Verbunden als Ada · q1Zk= · 23 ms · voice.example' },
  {
    when: 'not all is known',
    shown: all,
    pingMs: null,
    uniqueId: '',
    text: 'Verbunden als Ada · voice.example',
  },
  { when: 'they want to see nothing', shown: none, text: 'Verbunden als Ada' },
  { when: 'the own name is not there yet', nickname: '', text: 'Verbunden' },
  { when: 'nobody answers', isSilent: true, text: 'Keine Antwort vom Server: Gerade hört dich niemand.' },
  { when: 'a connect begins', connectionState: 'connecting', text: 'Verbinde…' },
  {
    when: 'a connect failed',
    connectionState: 'error',
    statusText: 'Link ging nicht',
    text: 'Link ging nicht',
  },
] as const)('the status bar when $when', ({ text, when: _, ...changed }) => {
  expect(statusBarText({ ...status, ...changed }, t)).toBe(text)
})

test('a slower answer has fewer bars', () => {
  // The limits are exclusive: 199 is still below 200 and gives 2 bars, 200 is below none and gives
  // 1.
  expect([null, 0.4, 50, 199, 200].map(pingIcon)).toEqual([
    'client-ping_calculating',
    'client-ping_4',
    'client-ping_3',
    'client-ping_2',
    'client-ping_1',
  ])
})

test('news run through only when they are clearly too long', () => {
  // A text at rest sets off above 10 pixels, a moving one stops only at 0. At 36 pixels a second,
  // 11 would take under a second and is raised to 14, 1000 gives 27.8 and so 28, and 2000 gives
  // 55.6 and is cut to 48.
  expect([5, 11, 1000, 2000].map((overflow) => passSeconds(overflow, false))).toEqual([0, 14, 28, 48])
  expect([5, 0].map((overflow) => passSeconds(overflow, true))).toEqual([14, 0])
})
