// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { connectToBoth } from '../testing/two-servers.ts'

test('each server tab has its own subscription, and begins anew with each connection', async () => {
  // Holds the accepted requests in order. A refused one throws before it is noted.
  const asked: unknown[] = []
  let isRefused = false
  const { state, setState } = await connectToBoth({
    'connection.subscribeAllChannels': ({ subscribe }: { subscribe: boolean }, connectionId) => {
      if (isRefused) throw new Error('Not now')
      asked.push([connectionId, subscribe])
    },
  })
  // The first request goes out for `tab-2`, the tab shown at the start.
  await state().toggleSubscribeAll()
  await state().setActiveConnection('tab-1')
  await state().toggleSubscribeAll()
  await state().toggleSubscribeAll()
  expect(asked).toEqual([
    ['tab-2', false],
    ['tab-1', false],
    ['tab-1', true],
  ])
  // A refusal leaves `tab-1` subscribed and puts the error into the event log.
  isRefused = true
  await state().toggleSubscribeAll()
  expect([state().unsubscribedTabs, state().eventLog[0]?.text]).toEqual([['tab-2'], 'Not now'])
  // Leaving the connected state removes the tab's entry.
  setState('tab-2', 'reconnecting')
  expect(state().unsubscribedTabs).toEqual([])
})
