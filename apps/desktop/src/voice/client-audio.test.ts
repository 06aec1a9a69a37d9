/*
 * Sets how loud people are through the exported functions of `client-audio.ts` and reads back, by
 * client id, what reached the controller. Each test opens a fresh evening and lets people enter it
 * with a client id and a unique id. From then on the same value can come from four sources: what
 * people chose, what was restored, the list of silenced contacts, and a plugin. The tests check
 * which source wins, and that a setting follows the unique id when client ids are given to others.
 */
import { whisperServerKey } from '@brondal/shared/whisper/server-key.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  restoreClientAudio,
  setClientLocalAudio,
  setPluginClientMuted,
  setPluginClientVolume,
  silenceContacts,
} from './client-audio.ts'
import { openEvening } from './server/testing.ts'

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

test('what people change of somebody holds at once, and the rest stays', async () => {
  const { session, voice, volumes, enter } = await openEvening()
  enter(BERT, 'bert')
  const change = (changes: { volume?: number; muted?: boolean; uniqueId?: string }) => {
    setClientLocalAudio(voice, { clientId: BERT, ...changes }, session)
    return volumes.get(BERT)
  }
  // Fields left out of a request keep their last value, so turning Bert on again brings back 30
  // percent, not 100.
  expect([change({ volume: 30 }), change({ muted: true }), change({ muted: false })]).toEqual([0.3, 0, 0.3])
  // Volumes are held between 0 and 400 percent: 500 ends as a gain of 4, and -1 as 0.
  expect([change({ volume: 500 }), change({ volume: -1 }), change({ volume: 100 })]).toEqual([4, 0, 1])
  // The page meant whoever had the id before.
  expect(change({ muted: true, uniqueId: 'somebody else' })).toBe(1)
})

test('whoever was turned off in an earlier run is silent, on that server alone', async () => {
  const { session, voice, volumes, enter } = await openEvening()
  const off = { volume: 100, muted: true, latencyMs: 100 }
  const here = whisperServerKey(session.model.serverInfo)
  restoreClientAudio(voice, { [here]: { bert: off }, 'uid:elsewhere': { cara: off } })
  enter(BERT, 'bert')
  enter(CARA, 'cara')
  expect([volumes.get(BERT), volumes.get(CARA)]).toEqual([0, 1])
})

test('a silenced contact is heard on no server, unless people turn them on while they are there', async () => {
  const { session, voice, volumes, connect, enter, tell } = await openEvening()
  enter(BERT, 'bert')
  setClientLocalAudio(voice, { clientId: BERT, volume: 50 }, session)
  silenceContacts(voice, ['bert'])
  expect(volumes.get(BERT)).toBe(0)
  // Turning Bert on is noted for this visit, by connection and client id. The next list keeps that
  // note, so he stays at 0.5. Under id 7 he is a new visit and silent again.
  setClientLocalAudio(voice, { clientId: BERT, muted: false }, session)
  // The list comes again with every change of a contact.
  silenceContacts(voice, ['bert', 'cara'])
  expect(volumes.get(BERT)).toBe(0.5)

  tell('notifyclientleftview', { clid: `${BERT}` })
  enter(7, 'bert')
  expect(volumes.get(7)).toBe(0)
  await connect('another server')
  enter(8, 'bert')
  expect(volumes.get(8)).toBe(0)
  silenceContacts(voice, [])
  expect(volumes.get(8)).toBe(1)
})

test('what a plugin sets belongs to the person, and whom it turns off people can turn on', async () => {
  const { session, voice, volumes, enter, tell, sent } = await openEvening()
  enter(BERT, 'bert')
  enter(CARA, 'cara')
  // NaN is dropped before anything is stored, so the gain of 0.5 stays.
  for (const gain of [0.5, Number.NaN]) setPluginClientVolume(voice, '', BERT, gain)
  expect(volumes.get(BERT)).toBe(0.5)
  // Just the second call changes anything: Bert is on already at the first and off already at the
  // third. Hence the single message.
  for (const muted of [false, true, true]) setPluginClientMuted(voice, '', BERT, muted)
  expect([volumes.get(BERT), sent('voice.clientMuted')]).toEqual([
    0,
    [{ serverUniqueId: session.model.serverInfo!.uniqueId, uniqueId: 'bert', muted: true }],
  ])
  setPluginClientMuted(voice, '', CARA, true)
  setClientLocalAudio(voice, { clientId: CARA, muted: false }, session)
  expect(volumes.get(CARA)).toBe(1)

  tell('notifyclientleftview', { clid: `${BERT}` })
  enter(BERT, 'dora')
  enter(7, 'bert')
  expect([volumes.get(BERT), volumes.get(7)]).toEqual([1, 0])
  setPluginClientMuted(voice, '', 7, false)
  expect(volumes.get(7)).toBe(0.5)
})
