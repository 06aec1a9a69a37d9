// @vitest-environment jsdom

import type { Bookmark } from '@brondal/shared/bookmarks/records.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { FALLBACK_NICKNAME, registerNicknamePromptHost } from '../identity/nickname.ts'
import { createClientStore } from '../store/client-store.ts'
import { connectServerTabs } from '../testing/server-tabs.ts'
import { connectToBoth, one } from '../testing/two-servers.ts'

beforeEach(() => {
  localStorage.clear()
  registerNicknamePromptHost(undefined)
})

const bookmark = (label: string): Bookmark => ({
  id: label,
  label,
  address: label,
  nickname: 'Ada',
  connectOnStartup: true,
})

async function start({ name = 'Ada', isConnected = false, ...answers }: Record<string, unknown> = {}) {
  const identity = { id: 'me', name, uniqueId: 'ada=' }
  const rename = vi.fn()
  const main = connectServerTabs(
    ['one', 'two', 'three'].map((address) => ({ address, name: address, tree: [] })),
    {
      'identities.getActive': () => identity,
      'identities.list': () => [identity],
      'identities.rename': rename,
      'app.takePendingConnectUrl': () => null,
      'app.claimStartupConnect': () => false,
      'bookmarks.takeOpenServers': () => [],
      ...Object.fromEntries(Object.entries(answers).map(([request, answer]) => [request, () => answer])),
    },
  )
  main.served.push('bookmarks.list', 'forum.getAccount')
  if (isConnected) await main.invoke('connection.connect', { address: 'one' })
  const store = createClientStore()
  await store.getState().bootstrap()
  const connects = () => main.invoke.mock.calls.filter(([request]) => request === 'connection.connect')
  return { ...main, rename, state: store.getState, requests: () => connects().map(([, request]) => request) }
}

test('a link connects under the name of the identity, beside what is connected already', async () => {
  const { state, requests } = await start()
  await state().applyConnectUrl({ address: ' one ', channelPassword: 'key', defaultChannel: '/3' })
  await state().applyConnectUrl({ address: 'two', nickname: 'Guest' })
  expect(requests()).toMatchObject([
    { address: 'one', nickname: 'Ada', identityId: 'me', channelPassword: 'key', defaultChannel: '/3' },
    { address: 'two', nickname: 'Guest', newTab: true },
  ])
  await state().applyConnectUrl({ address: 'nowhere' })
  // The connect window goes on proposing where people have arrived first.
  expect(localStorage.getItem('brondal.client.lastAddress')).toBe('one')
  expect(state().eventLog.map(({ text }) => text)).toEqual(['Server nicht gefunden', 'Server nicht gefunden'])
})

test('what names nobody leaves people who they are on a server that they are on', async () => {
  const identity = { id: 'me', name: 'Tester' }
  const { state, invoke } = await connectToBoth({
    'identities.getActive': () => identity,
    'identities.list': () => [identity],
  })
  const sent = () => invoke.mock.calls.findLast(([request]) => request === 'connection.connect')![1]
  await state().applyConnectUrl({ address: one.address, password: 'old' })
  expect(sent()).toMatchObject({ nickname: 'Ada', password: undefined })
  expect(sent()).not.toHaveProperty('identityId')
  await state().connectBookmark({ ...bookmark(one.address), nickname: '' })
  expect(sent()).toMatchObject({ nickname: 'Ada' })
  expect(sent()).not.toHaveProperty('identityId')
  await state().applyConnectUrl({ address: one.address, nickname: 'Zoë' })
  expect(sent()).toMatchObject({ nickname: 'Zoë', identityId: 'me' })
})

test('two links at once lead to two servers', async () => {
  const { state, requests } = await start()
  await Promise.all(['one', 'two'].map((address) => state().applyConnectUrl({ address })))
  expect(requests()).toMatchObject([
    { address: 'one', newTab: false },
    { address: 'two', newTab: true },
  ])
})

test('whoever has no name yet is asked for one, and may change their mind', async () => {
  const { state, requests, rename } = await start({ name: 'Import Ada.ini' })
  await state().applyConnectUrl({ address: 'one' })
  expect([requests(), state().statusText]).toEqual([[], 'Nicht verbunden'])

  registerNicknamePromptHost(async () => ' Aylin ')
  await state().connect({ address: 'one', nickname: '' })
  expect(requests()).toEqual([{ address: 'one', nickname: 'Aylin' }])
  expect(rename).toHaveBeenCalledExactlyOnceWith({ id: 'me', name: 'Aylin' }, undefined)
})

test('a link that opens the window finds people on their server, and signed in', async () => {
  localStorage.setItem('brondal.settings.profiles.defaultId', 'forum-7')
  const { requests } = await start({
    'app.takePendingConnectUrl': { address: 'two' },
    'forum.getAccount': { userId: 7, username: 'forum-ada' },
    isConnected: true,
  })
  await soon(() => expect(requests()).toHaveLength(2))
  expect(requests()[1]).toMatchObject({ newTab: true, useForumIdentity: true, nickname: 'forum-ada' })
})

test('a bookmark without a name connects under the one that people have', async () => {
  const { state, requests } = await start({ 'forum.getAccount': { userId: 7, username: 'forum-ada' } })
  const nameless = { ...bookmark('one'), nickname: FALLBACK_NICKNAME }
  await state().connectBookmark(nameless)
  await state().connectBookmark({ ...nameless, address: 'two', identityId: 'forum-7' })
  expect(requests()).toMatchObject([{ nickname: 'Ada' }, { nickname: 'forum-ada' }])
})

test.each([
  { who: 'me', asks: { identityId: 'me' } },
  { who: 'gone', asks: { identityId: 'gone', useForumIdentity: false } },
  { who: 'me under a former id', uid: 'ada=', asks: { identityId: 'me' } },
  { who: 'forum-7', asks: { useForumIdentity: true } },
  { who: 'forum-8', asks: { identityId: 'forum-8', useForumIdentity: false } },
])('a bookmark for $who brings nobody else there', async ({ who, uid, asks }) => {
  const { state, requests } = await start({ 'forum.getAccount': { userId: 7, username: 'Ada' } })
  const isForum = who.startsWith('forum-') || undefined
  await state().connectBookmark({
    ...bookmark('one'),
    identityId: who,
    identityUid: uid,
    useForumIdentity: isForum,
  })
  expect(requests()).toMatchObject([asks])
})

test.each([
  { loggedIn: 'nobody', account: null, asks: { useForumIdentity: true } },
  { loggedIn: 'another account', account: { userId: 8 }, asks: { identityId: 'forum-7' } },
])('whoever goes by their account comes as nobody else while $loggedIn is logged in', async (row) => {
  localStorage.setItem('brondal.settings.profiles.defaultId', 'forum-7')
  const { state, requests } = await start({ 'forum.getAccount': row.account })
  await state().applyConnectUrl({ address: 'one' })
  await state().connectBookmark(bookmark('two'))
  await state().connectBookmark({ ...bookmark('three'), useForumIdentity: false })
  expect(requests()).toMatchObject([row.asks, row.asks, { identityId: 'me', useForumIdentity: false }])
})

test('the start connects every bookmark that it should, whichever of them fail', async () => {
  const nameless = { ...bookmark('two'), nickname: '' }
  const answers: ((name: string) => void)[] = []
  registerNicknamePromptHost(() => new Promise((resolve) => answers.push(resolve)))
  const { state, requests } = await start({
    name: 'Neue Identität',
    'app.claimStartupConnect': true,
    'bookmarks.list': [
      nameless,
      { ...nameless, id: 'three', address: 'three' },
      bookmark('nowhere'),
      bookmark('one'),
      { ...bookmark('four'), connectOnStartup: false },
    ],
  })
  const connectedTo = () => requests().map((request) => (request as { address: string }).address)
  await soon(() => expect(connectedTo()).toEqual(['nowhere', 'one']))
  for (const [index, name] of ['Ada', 'Zoë'].entries()) {
    await soon(() => expect(answers).toHaveLength(index + 1))
    answers[index]!(name)
  }
  await soon(() => expect(connectedTo()).toEqual(['nowhere', 'one', 'two', 'three']))
  expect(state().eventLog.map(({ text }) => text)).toContain('nowhere: Server nicht gefunden')
})

test('after an update people are where they were, whatever else connects at the start', async () => {
  const { requests } = await start({
    'app.claimStartupConnect': true,
    'bookmarks.takeOpenServers': [{ ...bookmark('two'), defaultChannel: '/3', serverId: 'home' }],
    'bookmarks.list': [bookmark('one')],
  })
  await soon(() =>
    expect(requests()).toMatchObject([{ address: 'two', defaultChannel: '/3', serverId: 'home' }]),
  )
})
