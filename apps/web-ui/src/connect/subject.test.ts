// @vitest-environment jsdom
import { soon } from '@brondal/shared/testing/soon.ts'
import { beforeEach, expect, test } from 'vitest'
import { createClientStore } from '../store/client-store.ts'
import { connectServerTabs } from '../testing/server-tabs.ts'
import { connectToBoth, one, two } from '../testing/two-servers.ts'

beforeEach(() => localStorage.clear())

test('a connect that comes to nothing is not reported as one', async () => {
  const main = connectServerTabs([one], { 'connection.connect': () => 'disconnected' })
  const store = createClientStore()
  await store.getState().bootstrap()
  await store.getState().connect({ address: one.address, nickname: 'Ada' })
  expect(store.getState()).toMatchObject({ connectionState: 'disconnected', statusText: 'Nicht verbunden' })
  const request = { address: one.address, nickname: 'Ada' }
  expect(main.invoke).toHaveBeenCalledWith('connection.connect', request, undefined)
})

test('people who go to another tab while a connect takes its time stay there as they are', async () => {
  const { state, holdBack } = await connectToBoth()
  await state().disconnect('tab-2')
  const release = holdBack('connection.connect')
  const connecting = state().connect({ address: two.address, nickname: 'Ada', newTab: true })
  await soon(() => expect(state().activeConnectionId).toBe('tab-2'))
  await state().setActiveConnection('tab-1')
  await state().selectNode('ch-1', 'channel')
  release()
  await connecting
  expect(state()).toMatchObject({
    activeConnectionId: 'tab-1',
    selectedNodeId: 'ch-1',
    activeChatChannelId: 'ch-1',
  })
  expect(state().connections).toHaveLength(2)
})

test('after a server that cannot be found, people are where they were', async () => {
  const { state } = await connectToBoth()
  await state().setActiveConnection('tab-1')
  const failing = state().connect({ address: 'nowhere', nickname: 'Ada', newTab: true })
  await expect(failing).rejects.toThrow('Server nicht gefunden')
  await soon(() =>
    expect(state()).toMatchObject({
      activeConnectionId: 'tab-1',
      tree: [{ name: 'One' }],
      chatMessages: [{ text: 'Welcome to One' }],
    }),
  )
  expect(state().eventLog).toMatchObject([{ text: 'Server nicht gefunden', level: 'error' }])

  await state().disconnect()
  expect(state()).toMatchObject({ activeConnectionId: 'tab-2', tree: [{ name: 'Two' }] })
  expect(Object.keys(state().chatByConnection)).toEqual(['tab-2'])
  await state().disconnectAll()
  expect(state()).toMatchObject({ activeConnectionId: null, tree: [], chatTabs: [], chatByConnection: {} })
})
