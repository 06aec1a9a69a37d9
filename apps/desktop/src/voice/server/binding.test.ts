import { afterEach, beforeEach, expect, test, vi } from 'vitest'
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

const BERT = 5

test('an engine that has failed begins anew, and voice leaves a server with its connection', async () => {
  const { model, engine, fail, enter, talk, run } = await openEvening()
  enter(BERT, 'bert')
  fail()
  expect(await talk([BERT], 500)).toBe(0)
  await run(3000)
  expect(await talk([BERT], 500)).toBeGreaterThan(450)

  const decision = engine.decision()
  model.connection.abort()
  expect([model.nativeVoice, engine.decision()]).toEqual([null, decision + 1])
})

test('the own lamp shows what others hear, and each channel gets the voices that it asks for', async () => {
  const { session, model, news, engine, tell, run } = await openEvening()
  const setCodec = vi.fn()
  Object.assign(engine, { set_encoder_codec: setCodec })
  const isLit = () => !!model.clientVisualState.get(session.service.ownClientId())?.talking
  const lit: boolean[] = []
  for (const isTalking of [true, false]) {
    news.own_talking(isTalking)
    for (let at = 0; at < 4; at += 1) {
      await run(200)
      lit.push(isLit())
    }
  }
  expect(lit).toEqual([true, true, true, true, true, false, false, false])

  tell('channellist', { cid: '1', channel_name: 'Lobby', channel_codec: '4' })
  tell('channellist', { cid: '2', channel_name: 'Concert', channel_codec: '5' })
  expect(setCodec).toHaveBeenLastCalledWith(4, 46_776)
  tell('notifychanneledited', { cid: '1', channel_codec_quality: '10' })
  expect(setCodec).toHaveBeenLastCalledWith(4, 72_991)
  tell('notifychanneledited', { cid: '1', channel_codec: '5' })
  expect(setCodec).toHaveBeenLastCalledWith(5, 113_869)
})

test('while a priority speaker talks, all others are quieter, by as much as the server says', async () => {
  const { voice, model, enter, tell, fail, run } = await openEvening()
  const { controller } = voice
  const volumes = () => [...controller.people.values()].map(({ playback }) => playback?.volume.toFixed(2))
  enter(BERT, 'bert')
  enter(6, 'cara')
  tell('notifyclientupdated', { clid: `${BERT}`, client_is_priority_speaker: '1' })
  model.serverProperties = { virtualserver_priority_speaker_dimm_modificator: '-20' }
  const usual = volumes()
  controller.news!.talking(BERT, true)
  await Promise.resolve()
  expect(volumes()).toEqual([usual[0], '0.10'])
  // Nobody tells voice who falls silent while it is elsewhere.
  fail()
  await run(3000)
  expect(volumes()).toEqual(usual)
  controller.news!.talking(BERT, true)
  await Promise.resolve()
  expect(volumes()).toEqual([usual[0], '0.10'])
  tell('notifyclientleftview', { clid: `${BERT}`, reasonid: '8' })
  await Promise.resolve()
  expect(volumes()).toEqual([usual[1]])
})
