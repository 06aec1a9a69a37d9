import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { changeVisualState } from '../clients/visual-state.ts'
import type { VoiceEngine } from '../model/voice-engine.ts'
import { createTestClient, createTestSession } from '../testing.ts'
import { rebuildTree } from '../tree/rebuild.ts'
import {
  applyRemoteTalkingOn,
  clearAllRemoteTalkingVisuals,
  markClientTalking,
  noteRemoteVoiceActivity,
  scheduleTalkingRelease,
} from './talking.ts'
import { applyRemoteWhisperingOn, scheduleWhisperingRelease } from './whispering.ts'

const [OWN, BOB, EVE, BOT] = [1, 2, 3, 4]

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** Bob and a music bot are in our channel, Eve is elsewhere. */
function openSession({ hasEngine = true } = {}) {
  const session = createTestSession()
  const { model, hear } = session
  hear('channellist', { cid: '1' }, { cid: '2' })
  hear('notifycliententerview', { clid: `${OWN}`, ctid: '1' }, { clid: `${BOB}`, ctid: '1' })
  hear(
    'notifycliententerview',
    { clid: `${EVE}`, ctid: '2' },
    { clid: `${BOT}`, ctid: '1', client_type: '4' },
  )
  Object.assign(model, { client: createTestClient(), state: 'connected', ownChannelId: 1n })
  hear('channellistfinished')

  /** What the engine says of everybody. */
  const voice = { audible: false, buffering: false, whispering: false, registered: true, stall: '' }
  const engine: VoiceEngine = {
    isContinuousTransmit: () => false,
    isClientAudiblyTalking: () => voice.audible,
    isClientBuffering: () => voice.buffering,
    isClientWhispering: () => voice.whispering,
    isOutOfEarshot: () => false,
    hasVoiceClient: () => voice.registered,
    describeRxStall: () => voice.stall || undefined,
  }
  if (hasEngine) model.nativeVoice = engine
  const isLit = (clientId: number, lamp: 'talking' | 'whispering' = 'talking') =>
    !!model.clientVisualState.get(clientId)?.[lamp]
  const flag = (clientId: number, isTalking = true) =>
    hear('notifyclientupdated', { clid: `${clientId}`, client_flag_talking: isTalking ? '1' : '0' })
  return { session, model, hear, voice, isLit, flag }
}

type Opened = ReturnType<typeof openSession>
/** What may happen to Bob's lamp, in the order of the tests. */
const events = {
  on: ({ session }: Opened) => applyRemoteTalkingOn(session, BOB),
  flag: ({ flag }: Opened) => flag(BOB),
  noFlag: ({ flag }: Opened) => flag(BOB, false),
  off: ({ session }: Opened) => scheduleTalkingRelease(session, BOB, undefined, 200),
  loud: ({ voice }: Opened) => void Object.assign(voice, { audible: true }),
  silent: ({ voice }: Opened) => void Object.assign(voice, { audible: false }),
  deafened: ({ session }: Opened) => clearAllRemoteTalkingVisuals(session),
  away: ({ hear }: Opened) => hear('notifyclientmoved', { clid: `${OWN}`, ctid: '2' }),
  gone: ({ hear }: Opened) => hear('notifyclientleftview', { clid: `${BOB}` }),
} satisfies Record<string, (opened: Opened) => void>

test.each<{
  when: string
  steps: [at: number, event: keyof typeof events][]
  darkAt: number
  engine?: boolean
}>([
  { when: 'the report of the end is lost', steps: [[0, 'on']], darkAt: 200 },
  {
    when: 'the player goes on for a while',
    steps: [
      [0, 'loud'],
      [0, 'on'],
      [500, 'silent'],
    ],
    darkAt: 600,
  },
  {
    when: 'the end comes soon after the voice',
    steps: [
      [0, 'on'],
      [150, 'off'],
    ],
    darkAt: 350,
  },
  {
    when: 'the voice comes back in time',
    steps: [
      [0, 'on'],
      [150, 'off'],
      [300, 'loud'],
      [400, 'silent'],
    ],
    darkAt: 550,
  },
  {
    when: 'a new start interrupts the end',
    steps: [
      [0, 'on'],
      [100, 'off'],
      [250, 'on'],
    ],
    darkAt: 450,
  },
  {
    when: 'the server speaks of an end',
    steps: [
      [0, 'loud'],
      [0, 'flag'],
      [100, 'noFlag'],
      [300, 'silent'],
    ],
    darkAt: 400,
  },
  {
    when: 'we are deafened',
    steps: [
      [0, 'loud'],
      [0, 'on'],
      [50, 'deafened'],
    ],
    darkAt: 50,
  },
  {
    when: 'we go elsewhere',
    steps: [
      [0, 'loud'],
      [0, 'on'],
      [50, 'away'],
    ],
    darkAt: 50,
  },
  {
    when: 'the client leaves',
    steps: [
      [0, 'loud'],
      [0, 'on'],
      [50, 'gone'],
    ],
    darkAt: 50,
  },
  {
    when: 'packets come without an engine',
    engine: false,
    steps: [
      [0, 'flag'],
      [400, 'flag'],
    ],
    darkAt: 900,
  },
  {
    when: 'the server ends it without an engine',
    engine: false,
    steps: [
      [0, 'flag'],
      [100, 'noFlag'],
    ],
    darkAt: 100,
  },
])('a talk lamp when $when goes out after $darkAt ms', ({ steps, darkAt, engine }) => {
  const session = openSession({ hasEngine: engine })
  const changes = vi.spyOn(session.model.clientVisualState, 'set')
  let now = 0
  for (const [at, event] of steps) {
    vi.advanceTimersByTime(at - now)
    now = at
    if (at > 0) expect(session.isLit(BOB)).toBe(true)
    events[event](session)
  }
  if (darkAt > now) {
    vi.advanceTimersByTime(darkAt - now - 1)
    expect(session.isLit(BOB)).toBe(true)
    vi.advanceTimersByTime(1)
  }
  expect(session.isLit(BOB)).toBe(false)
  // It does not flicker.
  expect(changes.mock.calls.map(([, { talking }]) => talking)).toEqual([true, false])
  vi.advanceTimersByTime(10_000)
  expect([session.isLit(BOB), vi.getTimerCount()]).toEqual([false, 0])
})

test.each([
  { whose: 'somebody elsewhere', id: EVE, lit: false },
  { whose: 'everybody while we are deafened', id: BOB, deafened: OWN, lit: false },
  { whose: 'somebody who hears nobody', id: BOB, deafened: BOB, lit: false },
  { whose: 'somebody in our channel', id: BOB, lit: true },
])('nothing lights the lamp of $whose, or everything does: $lit', ({ id, deafened, lit }) => {
  const lights: { hasEngine: boolean; light(opened: Opened): void }[] = [
    { hasEngine: true, light: ({ session }) => applyRemoteTalkingOn(session, id) },
    { hasEngine: true, light: ({ session }) => noteRemoteVoiceActivity(session, id) },
    // Answers without a name tell it as well.
    { hasEngine: true, light: ({ hear }) => hear(`clid=${id}`, { client_flag_talking: '1' }) },
    { hasEngine: false, light: ({ flag }) => flag(id) },
  ]
  const areLit = lights.map(({ hasEngine, light }) => {
    const opened = openSession({ hasEngine })
    opened.voice.audible = true
    if (deafened) changeVisualState(opened.model, deafened, { outputMuted: true })
    light(opened)
    return opened.isLit(id)
  })
  expect(areLit).toEqual(lights.map(() => lit))
})

test.each([
  { what: 'from somebody audible', says: { audible: true }, lit: true },
  { what: 'before there is a player', says: { registered: false }, lit: true },
  { what: 'after the player has stopped', says: {}, lit: false },
  { what: 'into a filling buffer on Linux', says: { buffering: true }, lit: true },
  { what: 'into a filling buffer elsewhere', says: { buffering: true }, platform: 'win32', lit: false },
])('a packet $what lights the lamp: $lit', ({ says, platform = 'linux', lit }) => {
  vi.stubGlobal('process', { ...process, platform })
  const { session, voice, isLit } = openSession()
  Object.assign(voice, says)
  noteRemoteVoiceActivity(session, BOB)
  vi.unstubAllGlobals()
  expect(isLit(BOB)).toBe(lit)
})

test('a whisper lamp outlives short gaps', () => {
  const { session, hear, voice, isLit } = openSession()
  const isWhispering = () => isLit(BOB, 'whispering')
  voice.whispering = true
  applyRemoteWhisperingOn(session, BOB)
  vi.advanceTimersByTime(1_000)
  scheduleWhisperingRelease(session, BOB)
  vi.advanceTimersByTime(150)
  expect(isWhispering()).toBe(true)
  voice.whispering = false
  vi.advanceTimersByTime(200)
  expect(isWhispering()).toBe(false)

  Object.assign(voice, { audible: true, whispering: true })
  noteRemoteVoiceActivity(session, BOB)
  expect(isWhispering()).toBe(true)
  hear('notifyclientleftview', { clid: `${BOB}` })
  // Only the tree still waits to be drawn.
  rebuildTree(session)
  expect([isWhispering(), vi.getTimerCount()]).toEqual([false, 0])
})

test('the own lamp shows in the tree, and is reported once for each change', () => {
  const { session, model } = openSession()
  const ownTalking = vi.fn()
  session.service.onOwnTalkingChanged(ownTalking)
  let isSending = true
  markClientTalking(session, OWN)
  markClientTalking(session, OWN)
  scheduleTalkingRelease(session, OWN, () => isSending, 300)
  vi.advanceTimersByTime(300)
  expect(JSON.stringify(model.tree)).toContain('"self","can-talk","talking"')
  isSending = false
  clearAllRemoteTalkingVisuals(session)
  scheduleTalkingRelease(session, OWN, () => isSending, 300)
  vi.advanceTimersByTime(300)
  expect(ownTalking.mock.calls).toEqual([[true], [false]])
})

test('the mute marks of others come from the server, our own do not', () => {
  const { model, hear } = openSession()
  for (const clid of [`${OWN}`, `${BOB}`]) {
    hear('notifyclientupdated', { clid, client_input_muted: '1', client_output_muted: '1' })
    hear('notifyclientupdated', { clid, client_output_muted: '0' })
  }
  expect([...model.clientVisualState]).toMatchObject([[BOB, { inputMuted: true, outputMuted: false }]])
})

test('a voice that never arrives is noted once a minute', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const { model, voice, flag } = openSession()
  voice.stall = 'rx stall'
  const linesAfter = (ms: number) => {
    vi.advanceTimersByTime(ms)
    return warn.mock.calls.length
  }
  flag(BOB)
  expect([linesAfter(1_999), linesAfter(1)]).toEqual([0, 1])
  flag(BOB)
  expect(linesAfter(58_000)).toBe(1)
  flag(BOB)
  flag(BOT)
  expect(linesAfter(5_000)).toBe(2)
  flag(BOB)
  flag(BOT)
  model.connection.abort()
  expect(vi.getTimerCount()).toBe(0)
})
