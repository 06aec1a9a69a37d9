import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import { createClientStore } from '../store/client-store.ts'
import { connectServerTabs, type TestAnswers, type TestServer } from './server-tabs.ts'

export const client = (clid: number, nickname: string, flags: string[] = []): TreeNode => ({
  id: `u-${clid}`,
  type: 'user',
  name: nickname,
  parentId: 'ch-1',
  flags,
  meta: { clid, nickname, uid: `uid-${nickname}` },
})

let lines = 0
export const line = (message: Partial<ChatMessage>): ChatMessage => ({
  id: `m${++lines}`,
  channelId: 'ch-1',
  timestamp: 1,
  author: 'Bob',
  text: 'hi',
  ...message,
})

function serverCalled(name: string, clients: TreeNode[], flags: string[] = []): TestServer {
  const lobby: TreeNode = { id: 'ch-1', type: 'channel', name: `${name} Lobby`, parentId: null, flags }
  const cellar: TreeNode = { ...lobby, id: 'ch-2', name: `${name} Cellar` }
  const root: TreeNode = { id: 'server-root', type: 'server', name, parentId: null }
  return {
    name,
    address: `${name.toLowerCase()}.example`,
    tree: [{ ...root, children: [{ ...lobby, children: clients }, cellar] }],
    messages: [line({ channelId: 'server-root', text: `Welcome to ${name}` })],
  }
}

/** On both servers the same ids mean other people. */
export const one = serverCalled('One', [client(1, 'Ada', ['self']), client(5, 'Bob')])
export const two = serverCalled('Two', [client(1, 'Ada', ['self']), client(5, 'Eve')], ['password'])

/** A window whose store is connected to both servers, in 'tab-1' and 'tab-2'. The second one is shown. */
export async function connectToBoth(answers?: TestAnswers) {
  const main = connectServerTabs([one, two], answers)
  const store = createClientStore()
  await store.getState().bootstrap()
  await store.getState().connect({ address: one.address, nickname: 'Ada' })
  await store.getState().connect({ address: two.address, nickname: 'Ada', newTab: true })
  return { ...main, store, state: store.getState }
}
