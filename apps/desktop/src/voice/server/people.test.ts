import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { refusal } from '../../server/testing.ts'
import type { TestClient } from '../../session/testing.ts'
import { setClientLocalAudio, silenceContacts } from '../client-audio.ts'
import { setPttHeld } from '../talk-mode.ts'
import { voiceHeard } from './people.ts'
import { openEvening } from './testing.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))
beforeEach(() => {
  vi.useFakeTimers()
  for (const method of ['info', 'warn', 'debug'] as const) vi.spyOn(console, method).mockReturnValue()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const [BERT, CARA] = [5, 6]

test('the last word before another channel is not heard there', async () => {
  const { session, voice, gate, tell } = await openEvening()
  setPttHeld(voice, true)
  setPttHeld(voice, false)
  expect(gate.openFor).toBe('channel')
  tell('notifyclientmoved', { clid: `${session.service.ownClientId()}`, ctid: '2' })
  expect(gate.openFor).toBeNull()
})

test('somebody turned off stays off under another client id, and whoever has theirs is heard', async () => {
  const { session, voice, connect, enter, tell, talk } = await openEvening()
  enter(BERT, 'bert')
  expect(await talk([BERT], 500)).toBeGreaterThan(450)
  setClientLocalAudio(voice, { clientId: BERT, muted: true }, session)
  expect(await talk([BERT], 500)).toBe(0)

  tell('notifyclientleftview', { clid: `${BERT}`, reasonid: '8' })
  enter(BERT, 'cara')
  expect(await talk([BERT], 500)).toBeGreaterThan(450)

  await connect()
  enter(BERT, 'dora')
  // His first words are there before the news that he is.
  const spoken = talk([CARA], 500)
  enter(CARA, 'bert')
  expect(await spoken).toBe(0)
  expect(await talk([BERT], 500)).toBeGreaterThan(450)

  await connect('another server')
  enter(CARA, 'bert')
  expect(await talk([CARA], 500)).toBeGreaterThan(450)
})

test('the lamps of 25 people follow what is heard of them', async () => {
  const { model, enter, talk } = await openEvening()
  const people = Array.from({ length: 25 }, (_, at) => BERT + at)
  for (const clientId of people) enter(clientId, `person ${clientId}`)
  const lit: number[] = []
  const look = () => lit.push(people.filter((id) => model.clientVisualState.get(id)?.talking).length)
  const looking = setInterval(look, 100)
  await talk(people, 2000)
  clearInterval(looking)
  // The network's unrest takes 180 ms, and across a short pause a lamp stays lit.
  expect(new Set(lit.slice(2, 21))).toEqual(new Set([25]))
  expect(new Set(lit.slice(24))).toEqual(new Set([0]))
})

const [cara, bert] = [[{ client_unique_identifier: 'cara' }], [{ client_unique_identifier: 'bert' }]]
const refused = refusal(512, 'invalid clientID')

test.each<{
  when: string
  set?: { volume?: number; muted?: boolean; isSilenced?: true }
  answer?: typeof cara | Error
  isHeard: boolean
}>([
  { when: 'people have changed nobody', isHeard: true },
  { when: 'it is another one than they have turned off', set: { muted: true }, answer: cara, isHeard: true },
  { when: 'it is whom they have turned off', set: { muted: true }, answer: bert, isHeard: false },
  { when: 'it may be whom they have turned off', set: { muted: true }, answer: refused, isHeard: false },
  { when: 'it is a silenced contact', set: { isSilenced: true }, answer: bert, isHeard: false },
  { when: 'it may be a silenced contact', set: { isSilenced: true }, answer: refused, isHeard: true },
  { when: 'it is only not known how loud it should be', set: { volume: 90 }, answer: refused, isHeard: true },
])('a whisper from out of view when $when is heard: $isHeard', async ({ set, answer = [], isHeard }) => {
  const { session, model, voice, enter, tell, talk, run } = await openEvening(() => answer)
  enter(BERT, 'bert')
  if (set) setClientLocalAudio(voice, { clientId: BERT, ...set }, session)
  if (set?.isSilenced) silenceContacts(voice, ['bert'])
  tell('notifyclientleftview', { clid: `${BERT}` })

  expect((await talk([CARA], 500, { isWhisper: true })) > 450).toBe(isHeard)
  expect((await talk([CARA], 500, { isWhisper: true })) > 450).toBe(isHeard)
  const { lines } = model.client as TestClient
  const asked = () => lines.filter((line) => line === `clientinfo clid=${CARA}`).length
  expect(asked()).toBe(set ? 1 : 0)

  // By now somebody else may have the id.
  await run(60_000)
  await talk([CARA], 500, { isWhisper: true })
  expect(asked()).toBe(set ? 2 : 0)
})

test('a server that invents voices without end fills no memory, and whoever was heard before still is', async () => {
  const { session, voice, talk } = await openEvening()
  expect(await talk([CARA], 500, { isWhisper: true })).toBeGreaterThan(450)
  for (let invented = 100; invented < 1_000; invented += 1) voiceHeard(voice, session, invented)
  expect(voice.controller.people.size).toBeLessThan(600)
  expect(await talk([CARA], 500, { isWhisper: true })).toBeGreaterThan(450)
})
