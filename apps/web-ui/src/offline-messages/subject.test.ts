// @vitest-environment jsdom
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test } from 'vitest'
import { createClientStore } from '../store/client-store.ts'
import { connectServerTabs } from '../testing/server-tabs.ts'
import { one, two } from '../testing/two-servers.ts'

test('whoever comes to a server reads once that messages wait there', async () => {
  const { served, holdBack } = connectServerTabs([one, two], {
    'connection.listOfflineMessages': () => [{ read: false }],
  })
  served.push('connection.listOfflineMessages')
  const state = createClientStore().getState
  const notices = () => state().eventLog.filter(({ text }) => text.includes('1 ungelesene'))
  await state().bootstrap()
  const releaseChat = holdBack('chat.getMessages')
  const connecting = state().connect({ address: one.address, nickname: 'Ada' })
  await soon(() => expect(notices()).toHaveLength(1))
  // What the server has said comes later, and takes the place of no notice.
  releaseChat()
  await connecting
  await soon(() => expect(state().chatMessages).toHaveLength(2))
  expect(state().chatMessages.at(-1)!.text).toBe(notices()[0]!.text)

  await state().connect({ address: two.address, nickname: 'Ada', newTab: true })
  await soon(() => expect(notices()).toHaveLength(2))
  await state().setActiveConnection('tab-1')
  expect(state().unreadOfflineMessages).toBe(1)
  expect(notices()).toHaveLength(2)
})
