import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { newClientEntry } from '../clients/entry.ts'
import { createTestClient, createTestCore } from '../testing.ts'
import { createReceiveStallChecks } from './receive-stall.ts'
import { createTalkingLamps } from './talking.ts'
import type { VoiceEngine } from './voice-engine.ts'
import { createWhisperingLamps } from './whispering.ts'

const [OWN, BOB, EVE, BOT] = [1, 2, 3, 4]

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** Bob and a music bot are in our channel, Eve is elsewhere. */
function openSession({ hasEngine = true } = {}) {
  const redrawn = vi.fn()
  const ownTalking = vi.fn()
  const core = createTestCore({
    ownClientId: () => OWN,
    scheduleTalkingTreeRebuild: redrawn,
    requestTreeRebuild: () => {},
    emitOwnTalkingChanged: ownTalking,
  })
  const { model, service } = core
  const subjects = [createTalkingLamps(core), createWhisperingLamps(core), createReceiveStallChecks(core)]
  Object.assign(service, ...subjects)
  for (const id of [OWN, BOB, EVE, BOT]) {
    model.clientMap.set(id, {
      ...newClientEntry(id),
      channelID: id === EVE ? 2n : 1n,
      type: id === BOT ? 4 : 0,
    })
  }
  Object.assign(model, { client: createTestClient(), state: 'connected', ownChannelId: 1n })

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
  const reset = () => {
    for (const subject of subjects) subject.reset?.()
  }
  return { ...core, voice, isLit, redrawn, ownTalking, reset }
}

type Session = ReturnType<typeof openSession>
/** What may happen to Bob's lamp, in the order of the tests. */
const events = {
  on: ({ service }: Session) => service.applyRemoteTalkingOn(BOB),
  packet: ({ service }: Session) => service.noteRemoteVoiceActivity(BOB),
  flag: ({ service }: Session) =>
    service.captureClientVisualState('', { clid: `${BOB}`, client_flag_talking: '1' }),
  noFlag: ({ service }: Session) =>
    service.captureClientVisualState('', { clid: `${BOB}`, client_flag_talking: '0' }),
  off: ({ service }: Session) => service.scheduleTalkingRelease(BOB, undefined, 200),
  loud: ({ voice }: Session) => void Object.assign(voice, { audible: true }),
  silent: ({ voice }: Session) => void Object.assign(voice, { audible: false }),
  deafened: ({ service }: Session) => service.clearAllRemoteTalkingVisuals(),
  away: ({ service, model }: Session) => {
    model.ownChannelId = 2n
    service.clearRemoteTalkingOutsideOwnChannel()
  },
  gone: ({ service }: Session) => service.forgetClientLamps(BOB),
} satisfies Record<string, (session: Session) => void>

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
  // A lamp that flickers would be redrawn more often.
  expect(session.redrawn.mock.calls).toEqual([[BOB], [BOB]])
  vi.advanceTimersByTime(10_000)
  expect([session.isLit(BOB), vi.getTimerCount()]).toEqual([false, 0])
})

test.each([
  { whose: 'somebody elsewhere', id: EVE, lit: false },
  { whose: 'everybody while we are deafened', id: BOB, marks: { [OWN]: '1' }, lit: false },
  { whose: 'somebody who hears nobody', id: BOB, marks: { [BOB]: '1' }, lit: false },
  { whose: 'somebody in our channel', id: BOB, lit: true },
])('nothing lights the lamp of $whose, or everything does: $lit', ({ id, marks = {}, lit }) => {
  for (const hasEngine of [true, false]) {
    for (const light of ['applyRemoteTalkingOn', 'noteRemoteVoiceActivity', 'flag'] as const) {
      const { service, model, voice, isLit } = openSession({ hasEngine })
      if (!hasEngine && light !== 'flag') continue
      voice.audible = true
      for (const clientId of Object.keys(marks).map(Number)) {
        const dark = {
          talking: false,
          inputMuted: false,
          cameraLive: false,
          screenLive: false,
          whispering: false,
        }
        model.clientVisualState.set(clientId, { ...dark, outputMuted: true })
      }
      if (light === 'flag') service.captureClientVisualState(`clid=${id}`, { client_flag_talking: '1' })
      else service[light](id)
      expect([light, isLit(id)]).toEqual([light, lit])
    }
  }
})

test.each([
  { what: 'from somebody audible', says: { audible: true }, lit: true },
  { what: 'before there is a player', says: { registered: false }, lit: true },
  { what: 'after the player has stopped', says: {}, lit: false },
  { what: 'into a filling buffer on Linux', says: { buffering: true }, lit: true },
  { what: 'into a filling buffer elsewhere', says: { buffering: true }, platform: 'win32', lit: false },
])('a packet $what lights the lamp: $lit', ({ says, platform = 'linux', lit }) => {
  vi.stubGlobal('process', { ...process, platform })
  const { service, voice, isLit } = openSession()
  Object.assign(voice, says)
  service.noteRemoteVoiceActivity(BOB)
  vi.unstubAllGlobals()
  expect(isLit(BOB)).toBe(lit)
})

test('a whisper lamp outlives short gaps', () => {
  const { service, voice, isLit } = openSession()
  const isWhispering = () => isLit(BOB, 'whispering')
  voice.whispering = true
  service.applyRemoteWhisperingOn(BOB)
  vi.advanceTimersByTime(1_000)
  service.scheduleWhisperingRelease(BOB)
  vi.advanceTimersByTime(150)
  expect(isWhispering()).toBe(true)
  voice.whispering = false
  vi.advanceTimersByTime(200)
  expect(isWhispering()).toBe(false)

  Object.assign(voice, { audible: true, whispering: true })
  service.noteRemoteVoiceActivity(BOB)
  expect(isWhispering()).toBe(true)
  service.forgetClientLamps(BOB)
  expect([isWhispering(), vi.getTimerCount()]).toEqual([false, 0])
})

test('the own lamp is reported once for each change', () => {
  const { service, ownTalking, isLit } = openSession()
  let isSending = true
  service.markClientTalking(OWN)
  service.markClientTalking(OWN)
  service.scheduleTalkingRelease(OWN, () => isSending, 300)
  vi.advanceTimersByTime(300)
  expect(isLit(OWN)).toBe(true)
  isSending = false
  service.clearAllRemoteTalkingVisuals()
  service.scheduleTalkingRelease(OWN, () => isSending, 300)
  vi.advanceTimersByTime(300)
  expect(ownTalking.mock.calls).toEqual([[true], [false]])
})

test('the mute marks of others come from the server, our own do not', () => {
  const { service, model } = openSession()
  for (const clid of [OWN, BOB]) {
    service.captureClientVisualState('', {
      clid: `${clid}`,
      client_input_muted: '1',
      client_output_muted: '1',
    })
    service.captureClientVisualState('', { clid: `${clid}`, client_output_muted: '0' })
  }
  expect([...model.clientVisualState]).toMatchObject([[BOB, { inputMuted: true, outputMuted: false }]])
})

test('a voice that never arrives is noted once a minute', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const session = openSession()
  session.voice.stall = 'rx stall'
  const linesAfter = (ms: number) => {
    vi.advanceTimersByTime(ms)
    return warn.mock.calls.length
  }
  events.flag(session)
  expect([linesAfter(1_999), linesAfter(1)]).toEqual([0, 1])
  events.flag(session)
  expect(linesAfter(58_000)).toBe(1)
  events.flag(session)
  session.service.captureClientVisualState('', { clid: `${BOT}`, client_flag_talking: '1' })
  expect(linesAfter(5_000)).toBe(2)
  events.flag(session)
  session.reset()
  expect(vi.getTimerCount()).toBe(0)
})
