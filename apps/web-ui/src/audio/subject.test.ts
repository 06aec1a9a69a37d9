// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import { createClientStore } from '../store/client-store.ts'
import { connectToBoth } from '../testing/two-servers.ts'

beforeEach(() => localStorage.clear())

test('whoever is turned off stays so, on that server and in the next run', async () => {
  const { state, invoke, served, emit } = await connectToBoth()
  served.push('voice.setClientLocalAudio', 'voice.restoreClientAudio')
  // Eve has the client id here that is Bob's on the other server.
  state().setClientLocalAudio(5, { muted: true })
  const off = { muted: true, volume: 100, latencyMs: 100 }
  const eve = { clientId: 5, ...off, uniqueId: 'uid-Eve', serverKey: 'uid:uid-of-Two' }
  expect(invoke).toHaveBeenLastCalledWith('voice.setClientLocalAudio', eve, 'tab-2')

  await state().setActiveConnection('tab-1')
  expect(state().clientAudio).toEqual({})
  await state().setActiveConnection('tab-2')
  expect(state().clientAudio).toEqual({ 5: { ...off, uid: 'uid-Eve' } })

  // What a plugin does is as if people had done it themselves, also where they do not look.
  for (const muted of [true, false])
    emit('voice.clientMuted', { serverUniqueId: 'uid-of-Two', uniqueId: 'uid-Ada', muted })
  expect(Object.keys(state().clientAudio)).toEqual(['5'])
  emit('voice.clientMuted', { serverUniqueId: 'uid-of-One', uniqueId: 'uid-Bob', muted: true })
  await state().setActiveConnection('tab-1')
  expect(state().clientAudio).toEqual({ 5: { ...off, uid: 'uid-Bob' } })

  const next = createClientStore()
  await next.getState().bootstrap()
  expect(invoke).toHaveBeenCalledWith('voice.restoreClientAudio', {
    'uid:uid-of-One': { 'uid-Bob': off },
    'uid:uid-of-Two': { 'uid-Eve': off },
  })
})
