// @vitest-environment jsdom
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createClientStore } from '../store/client-store.ts'
import { client, connectToBoth, line, two } from '../testing/two-servers.ts'
import { getContact, upsertContact } from './contacts.ts'
import { DEFAULT_IGNORE } from './defaults.ts'

beforeEach(() => {
  localStorage.clear()
  // Only setTimeout and Date are faked. The delayed noting of contacts then runs when a test says
  // so, and the clock stands still unless timers are run.
  vi.useFakeTimers({ toFake: ['setTimeout', 'Date'] })
})
afterEach(() => {
  // A noting that still waits has to fire before the real timers return. Its flag belongs to the
  // module, not to a store, and would stay set and keep later tests from scheduling another.
  vi.runAllTimers()
  vi.useRealTimers()
})

test('somebody who is blocked is neither heard nor read', async () => {
  // The window for pokes refuses to open here, and the poke is expected in the store's own list
  // instead.
  const { state, emit } = await connectToBoth({
    'app.openPokeReceivedWindow': () => Promise.reject(new Error('no window')),
  })
  const connectionId = 'tab-2'
  const eve = client(5, 'Eve')
  const poke = {
    id: '1',
    invokerId: 5,
    invokerUid: 'uid-Eve',
    invokerName: 'Eve',
    message: 'hey',
    serverName: 'Two',
    timestamp: 1,
  }
  await state().handleContextAction('user.block', eve)
  expect(getContact('uid-Eve')).toMatchObject({ status: 'blocked', lastSeenServer: 'Two' })
  expect(state().clientAudio[5]?.muted).toBe(true)
  emit('chat.messageAdded', line({ connectionId, channelId: 'pm-5', author: 'Eve', targetMode: 1 }))
  emit('connection.pokeReceived', { ...poke, connectionId })
  // The list is still null, not empty: the poke of somebody blocked never got as far as starting
  // one.
  expect(state()).toMatchObject({ chatTabs: ['server-root'], receivedPokes: null })

  await state().handleContextAction('user.block', eve)
  emit('connection.pokeReceived', { ...poke, connectionId })
  await soon(() => expect(state().receivedPokes).toHaveLength(1))
  expect(state().clientAudio[5]?.muted).toBe(false)
})

test('the main process knows whom to ignore where nobody looks', async () => {
  const { state, invoke, served } = await connectToBoth()
  // A request that is not served is skipped without a word, so both have to be listed before
  // anything is told.
  served.push('voice.silenceContacts', 'app.ignorePokesOf')
  const eve = client(5, 'Eve')
  upsertContact('uid-Mal', { ignore: { ...DEFAULT_IGNORE, mute: true } })
  // As earlier versions have stored it.
  upsertContact('uid-Old', { status: 'blocked' })
  await state().handleContextAction('user.block', eve)
  const next = createClientStore()
  // Blocking Eve has already sent both lists. Forgetting those calls makes sure that the next
  // expectations are met by the start of the new store.
  invoke.mockClear()
  await next.getState().bootstrap()
  expect(invoke).toHaveBeenCalledWith('voice.silenceContacts', ['uid-Mal', 'uid-Old', 'uid-Eve'])
  // Mal is missing here: muting silences a voice but leaves pokes alone, while a block stops both.
  expect(invoke).toHaveBeenCalledWith('app.ignorePokesOf', ['uid-Old', 'uid-Eve'])

  await state().handleContextAction('user.block', eve)
  expect(invoke).toHaveBeenCalledWith('voice.silenceContacts', ['uid-Mal', 'uid-Old'])
  expect(invoke).toHaveBeenCalledWith('app.ignorePokesOf', ['uid-Old'])
})

test('whoever is forgiven while they are away is heard when they come back', async () => {
  const { state, emit, invoke, served } = await connectToBoth()
  served.push('voice.restoreClientAudio')
  const eve = client(5, 'Eve')
  await state().handleContextAction('user.block', eve)
  const [root] = two.tree
  // Eve leaves: the root comes back without children.
  emit('connection.treeChanged', { connectionId: 'tab-2', tree: [{ ...root!, children: [] }] })
  await state().setActiveConnection('tab-1')
  // Eve is unblocked while another tab is active and the node is marked as offline, so no shown
  // client can be changed. What is kept under the server and her unique id must be.
  await state().handleContextAction('user.block', { ...eve, flags: ['offline'] })
  expect(invoke).toHaveBeenCalledWith('voice.restoreClientAudio', {
    'uid:uid-of-Two': { 'uid-Eve': { muted: false, volume: 100, latencyMs: 100 } },
  })
  await state().setActiveConnection('tab-2')
  emit('connection.treeChanged', { connectionId: 'tab-2', tree: two.tree })
  // Her return leaves no entry at all, so nothing of the block was put back.
  expect(state().clientAudio).toEqual({})
})

test('a contact who is to be silent is turned off with every arrival, and noted as seen', async () => {
  upsertContact('uid-Mal', { nickname: 'Mallory', ignore: { ...DEFAULT_IGNORE, mute: true } })
  const { state, emit } = await connectToBoth()
  // Puts exactly these people into the first channel and answers whether client 7 is muted.
  // Without people the channel is empty and the answer is undefined.
  const show = (...people: ReturnType<typeof client>[]) => {
    const [root] = two.tree
    const tree = [{ ...root!, children: [{ ...root!.children![0]!, children: people }] }]
    emit('connection.treeChanged', { connectionId: 'tab-2', tree })
    return state().clientAudio[7]?.muted
  }
  expect(show(client(7, 'Mal'))).toBe(true)
  // People want to listen to him now, whoever else comes.
  state().setClientLocalAudio(7, { muted: false })
  // Mal was there before, so his new flag and the arrival of Eve do not make him a newcomer, and
  // the choice made by hand holds.
  expect(show(client(7, 'Mal', ['talking']), client(8, 'Eve'))).toBe(false)
  show()
  // The channel was empty in between, so he counts as an arrival and is muted again.
  expect(show(client(7, 'Mal'))).toBe(true)

  // He only looked in.
  show()
  const seen = { nickname: 'Mal', lastSeenServer: 'Two' }
  // The time can be compared exactly because the faked clock has not moved. No timer was run
  // either: arrivals are noted at once.
  expect(getContact('uid-Mal')).toMatchObject({ ...seen, lastSeenAt: Date.now() })
})
