// @vitest-environment jsdom

import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { SUBJECTS } from '../subjects.ts'
import { connectServerTabs } from '../testing/server-tabs.ts'
import { connectToBoth, one, two } from '../testing/two-servers.ts'
import type { ClientStore } from './all-subjects.ts'
import { createClientStore } from './client-store.ts'

beforeEach(() => localStorage.clear())

/**
 * What people see of a tab, in short. An undefined entry means that this part is empty or has not
 * been read yet.
 */
const shown = ({ activeConnectionId, serverInfo, tree, chatMessages }: ClientStore) => [
  activeConnectionId,
  serverInfo?.name,
  tree[0]?.name,
  chatMessages[0]?.text,
]

test('people switch tabs faster than the answers come', async () => {
  const { state, holdBack } = await connectToBoth()
  expect(shown(state())).toEqual(['tab-2', 'Two', 'Two', 'Welcome to Two'])
  expect(state().statusText).toBe('Verbunden als Ada')

  // Trees and messages are held back separately, so the test can look at the moment when a tab has
  // been read but its chat has not.
  const releaseTree = holdBack('connection.getTree')
  const releaseChat = holdBack('chat.getMessages')
  // None of these is awaited. Each differs from the choice just before it, so all three count, and
  // the last one, `tab-1`, has to win.
  const switches = ['tab-1', 'tab-2', 'tab-1'].map((id) => state().setActiveConnection(id))
  releaseTree()
  await soon(() => expect(shown(state())).toEqual(['tab-1', 'One', 'One', undefined]))
  switches.push(state().setActiveConnection('tab-2'))
  await soon(() => expect(shown(state())).toEqual(['tab-2', 'Two', 'Two', undefined]))
  // Answers for both tabs may now arrive. Both use the conversation id `server-root`, so only the
  // connection tells them apart.
  releaseChat()
  await Promise.all(switches)
  expect(shown(state())).toEqual(['tab-2', 'Two', 'Two', 'Welcome to Two'])
})

test('a tab that answers late is not shown to people who have left it again', async () => {
  const slow = Promise.withResolvers<TreeNode[]>()
  // Off while both servers are being connected, since those reads need the tree of `tab-1` at
  // once.
  let isSlow = false
  const { state, store } = await connectToBoth({
    'connection.getTree': (_, id) => (id === 'tab-2' ? two.tree : isSlow ? slow.promise : one.tree),
  })
  isSlow = true
  const left = state().setActiveConnection('tab-1')
  await state().setActiveConnection('tab-2')
  // Watching starts only now, because choosing `tab-1` rightly made it active for a moment. From
  // here on, only the late answer could bring it back.
  const seen = vi.fn()
  store.subscribe(({ activeConnectionId }) => seen(activeConnectionId))
  slow.resolve(one.tree)
  await left
  expect(shown(state())).toEqual(['tab-2', 'Two', 'Two', 'Welcome to Two'])
  expect(seen).not.toHaveBeenCalledWith('tab-1')
})

test('whoever has chosen another tab acts on that one, before it has been read', async () => {
  const { state, invoke, holdBack } = await connectToBoth()
  const release = holdBack('connection.getTree')
  const going = state().setActiveConnection('tab-1')
  // No wait comes before this: the choice sets the tab and empties the view in the same step,
  // before the main process is asked.
  expect(shown(state())).toEqual(['tab-1', undefined, undefined, undefined])
  await state().sendChat('only for One')
  release()
  await going
  // The third argument is the tab that the call is meant for. It has to be the chosen one,
  // although its tree is still held back.
  expect(invoke).toHaveBeenCalledWith(
    'chat.send',
    { channelId: 'server-root', text: 'only for One' },
    'tab-1',
  )
  expect(shown(state())).toEqual(['tab-1', 'One', 'One', 'Welcome to One'])
})

test('a tab that has gone by the time of the click leaves people where they were', async () => {
  const gone = new Error('Connection not found')
  const { state } = await connectToBoth({ 'connection.chooseTab': () => Promise.reject(gone) })
  // The refusal is caught only long enough to read the tabs that are really there. Then the same
  // error reaches the caller.
  await expect(state().setActiveConnection('tab-1')).rejects.toBe(gone)
  // The view is back on `tab-2`, but without messages: the choice emptied them, and the error ends
  // `setActiveConnection` before `loadRest`.
  expect(shown(state())).toEqual(['tab-2', 'Two', 'Two', undefined])
})

test('a change of tab ends what was meant for somebody on the tab before', async () => {
  const { state, invoke } = await connectToBoth()
  const eve = { clientId: 5, nickname: 'Eve' }
  const notice = { title: 'Kicked', message: 'Spam', timestamp: 1 }
  await state().joinChannel('ch-2')
  expect(state().channelPasswordRequest).toEqual({ channelId: 'ch-2', channelName: 'Two Cellar' })
  state().openDialog('kickRequest', { ...eve, reasonId: 5 })
  state().openDialog('banRequest', eve)
  state().openDialog('disconnectNotice', notice)
  // Not awaited, so that the move is still under way when the tab changes. Afterwards it has to
  // settle without `connection.moveClient` having been called.
  const moving = state().moveClientsToChannel([5], 'ch-1')
  await state().setActiveConnection('tab-1')
  await moving
  // The three requests aim at somebody or something on `tab-2` and close with it. The notice only
  // tells what happened, so it stays.
  expect(state()).toMatchObject({
    channelPasswordRequest: null,
    kickRequest: null,
    banRequest: null,
    disconnectNotice: notice,
  })
  expect(invoke.mock.calls.map(([name]) => name)).not.toContain('connection.moveClient')
})

test('one talk lamp changes nothing but the tree', async () => {
  const { state, emit } = await connectToBoth()
  await state().setClientLocalAudio(5, { volume: 150 })
  const before = state()
  // A deep copy makes every node a new object, so the comparison by identity cannot skip the
  // unchanged ones.
  const tree = structuredClone(before.tree)
  tree[0]!.children![0]!.children![1]!.flags = ['talking']
  emit('connection.treeChanged', { connectionId: 'tab-2', tree })
  const fields = Object.keys(before) as (keyof ClientStore)[]
  // Compared by reference: a field that is rebuilt with equal content would count as changed too.
  expect(fields.filter((field) => before[field] !== state()[field])).toEqual(['tree'])
})

test('a subject that fails silences no other', async () => {
  const failure = new Error('a fault')
  const log = vi.spyOn(console, 'error').mockReturnValue()
  // This has to stand before `connectToBoth`, because `events` is asked for its handlers once,
  // when the window starts to follow.
  vi.spyOn(SUBJECTS.selection, 'events').mockReturnValue({
    'connection.treeChanged': () => {
      throw failure
    },
  })
  const { state, emit } = await connectToBoth()
  await state().openChat('ch-1')
  emit('connection.treeChanged', { connectionId: 'tab-2', tree: [{ ...two.tree[0]!, children: [] }] })
  // The tree no longer has `ch-1`, so its chat must have closed, though another handler of the
  // same event threw.
  expect(state().chatTabs).toEqual(['server-root'])
  expect(log).toHaveBeenCalledWith(failure)
  // `SUBJECTS` is shared by the tests, so a spy left on it would make the next store fail as well.
  vi.restoreAllMocks()
})

test('what changes while the window reads is not lost', async () => {
  const main = connectServerTabs([one])
  const store = createClientStore()
  const release = main.holdBack('connection.getTree')
  // Not awaited: the listeners are in place before the first read, so the connection made next
  // reaches the window as events while the tree is held back.
  const starting = store.getState().bootstrap()
  await main.invoke('connection.connect', { address: one.address })
  release()
  await starting
  // The window started without a server. The events have to be applied after the reads, or the
  // older answers would overwrite them.
  expect(store.getState()).toMatchObject({ activeConnectionId: 'tab-1', connectionState: 'connected' })
  expect(store.getState().tree).toEqual(one.tree)
})
