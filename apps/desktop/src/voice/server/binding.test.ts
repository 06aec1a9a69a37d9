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

test('the own lamp shows what others hear, and music channels get music', async () => {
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
  expect(setCodec).not.toHaveBeenCalledWith(5)
  tell('notifychanneledited', { cid: '1', channel_codec: '5' })
  expect(setCodec).toHaveBeenLastCalledWith(5)
})
