// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import { createClientStore } from '../store/client-store.ts'
import { connectToBoth } from '../testing/two-servers.ts'

beforeEach(() => localStorage.clear())

test('whoever is turned off stays so, on that server and in the next run', async () => {
  const { state, invoke, served } = await connectToBoth()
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

  const next = createClientStore()
  await next.getState().bootstrap()
  expect(invoke).toHaveBeenCalledWith('voice.restoreClientAudio', { 'uid:uid-of-Two': { 'uid-Eve': off } })
})
