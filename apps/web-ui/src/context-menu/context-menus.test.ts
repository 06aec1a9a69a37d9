// @vitest-environment jsdom

import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { ContextMenuItem, ShowContextMenuRequest } from '@brondal/shared/context-menu/records.ts'
import type { RequestChannel } from '@brondal/shared/messages/index.ts'
import { beforeEach, expect, test } from 'vitest'
import { setContactStatus } from '../contacts/contacts.ts'
import { findMenuEntry } from '../menus/entries.ts'
import { showChannelFileContextMenu } from '../menus/small-menus.ts'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { resetStore } from '../testing/store.ts'
import { showOfflineClientContextMenu, showTreeContextMenu } from './fill-lists.ts'

const ada: TreeNode = {
  id: 'u-7',
  type: 'user',
  name: '[Admin] Ada',
  parentId: 'ch-1',
  flags: [],
  meta: { nickname: 'Ada', uid: 'ada=', serverGroups: ['6'] },
}
const lobby: TreeNode = {
  id: 'ch-1',
  type: 'channel',
  name: 'Lobby',
  parentId: 'server-root',
  children: [ada],
}
const server: TreeNode = {
  id: 'server-root',
  type: 'server',
  name: 'Home',
  parentId: null,
  children: [lobby],
}

/** All features that a menu of somebody may need. */
const SERVED: RequestChannel[] = [
  'connection.addComplaint',
  'connection.deleteBan',
  'connection.listBans',
  'connection.setClientChannelGroup',
  'permissions.addGroupClient',
  'permissions.listGroups',
  'voice.setClientLocalAudio',
]

beforeEach(() => {
  localStorage.clear()
  resetStore({ connectionState: 'connected', tree: [server] })
})

/** A main process that remembers the menus it was to show. */
function connect(served = SERVED, answers: Partial<Record<RequestChannel, unknown>> = {}) {
  const shown: ContextMenuItem[][] = []
  const main = connectBridge((name, payload) => {
    if (name !== 'contextMenu.show') return answers[name as RequestChannel] ?? []
    shown.push((payload as ShowContextMenuRequest).items)
    return null
  })
  main.served.push(...served)
  return { ids: () => allIds(shown.at(-1)!), entry: (id: string) => findMenuEntry(shown.at(-1)!, id), shown }
}

const allIds = (items: ContextMenuItem[]): string[] =>
  items.flatMap(({ type, id, submenu = [] }) => (type === 'separator' ? ['-'] : [id!, ...allIds(submenu)]))

test('a menu has only what is served, without empty submenus and loose lines', async () => {
  const { ids } = connect([])
  await showTreeContextMenu(ada, 'connected', 0, 0)
  expect(ids()).toContain('user.kickChannel')
  expect(ids()).not.toContain('user.complain')
  expect(ids()).not.toContain('user.audio')
  expect(ids().join(' ')).not.toMatch(/^-|- -|-$/)
})

test('without a connection only what needs none can be chosen', async () => {
  const { shown, entry } = connect()
  await showTreeContextMenu(lobby, 'reconnecting', 0, 0)
  expect(shown[0]!.filter(({ type, enabled = true }) => !type && enabled).map(({ id }) => id)).toEqual([
    'channel.copyName',
  ])
  await showTreeContextMenu(ada, 'reconnecting', 0, 0)
  expect(entry('user.copyUid')?.enabled).toBe(true)
  expect(entry('user.kickServer')?.enabled).toBe(false)
})

test('people have other entries for themselves than for others', async () => {
  const { ids } = connect()
  await showTreeContextMenu(ada, 'connected', 0, 0)
  const forOthers = ids()
  await showTreeContextMenu({ ...ada, flags: ['self'] }, 'connected', 0, 0)
  const forThemselves = ids()
  expect(forThemselves.filter((id) => !forOthers.includes(id))).toEqual(['user.changeNickname'])
  for (const id of ['user.poke', 'user.moveTo', 'user.ban', 'user.friend', 'user.mute'])
    expect(forThemselves).not.toContain(id)
  expect(forThemselves).toContain('user.channelGroup')
})

test('groups and channels are offered as the server has them', async () => {
  const groups = Array.from({ length: 45 }, (_, at) => ({ id: at + 1, name: `Group ${at + 1}`, iconId: -1 }))
  const deep = ['a', 'b', 'c', 'd', 'e', 'f'].reduceRight<TreeNode[]>(
    (children, name) => [{ id: `ch-${name}`, type: 'channel', name, parentId: null, children }],
    Array.from({ length: 60 }, (_, at) => ({
      id: `ch-${at}`,
      type: 'channel',
      name: `${at}`,
      parentId: null,
    })),
  )
  useClientStore.setState({ tree: [{ ...server, children: deep }] })
  const { entry } = connect(SERVED, { 'permissions.listGroups': groups })
  await showTreeContextMenu(ada, 'connected', 0, 0)

  const serverGroups = entry('user.serverGroup')!.submenu!
  expect(serverGroups).toHaveLength(40)
  expect(serverGroups[5]).toMatchObject({ id: 'user.serverGroup.toggle.6', label: '✓ Group 6' })
  expect(entry('user.channelGroup.set.40')).toMatchObject({ label: 'Group 40', iconId: 4_294_967_295 })
  expect(entry('user.moveTo')!.submenu).toHaveLength(50)
  expect(entry('user.moveTo.ch-f')!.label).toBe('———— f')
})

test('lists that cannot be had say that there is nothing', async () => {
  useClientStore.setState({ tree: [] })
  const { entry } = connect()
  await showTreeContextMenu(ada, 'connected', 0, 0)
  expect(entry('user.channelGroup')!.submenu).toMatchObject([
    { label: 'Keine Gruppen geladen', enabled: false },
  ])
  expect(entry('user.moveTo')!.submenu).toMatchObject([{ label: 'Keine Channels', enabled: false }])
})

test('somebody who has left can be banned, and pardoned when they are', async () => {
  setContactStatus('ada=', 'friend', 'Ada')
  const bans = [{ banId: 3, uid: ' ada= ' }, { banId: 4 }]
  const { ids, entry } = connect(SERVED, { 'connection.listBans': bans })
  const left: TreeNode = { ...ada, flags: ['offline'] }
  await showTreeContextMenu(left, 'connected', 0, 0)
  expect(ids()).toContain('user.unban')
  expect(entry('user.ban')!.enabled).toBe(true)
  expect(entry('user.friend')!.label).toBe('Freundschaft aufheben')

  useClientStore.setState({ connectionState: 'disconnected' })
  await showOfflineClientContextMenu(left, 0, 0)
  expect(ids()).not.toContain('user.unban')
  expect(entry('user.ban')!.enabled).toBe(false)
})

test('a file that nothing can be done with has no menu', async () => {
  const { shown, ids } = connect()
  const nothing = {
    canAddToPlaylist: false,
    canDownload: false,
    isDirectory: false,
    canRename: false,
    canDelete: false,
  }
  expect(await showChannelFileContextMenu(0, 0, nothing)).toBeNull()
  expect(shown).toEqual([])
  await showChannelFileContextMenu(0, 0, { ...nothing, canDelete: true })
  expect(ids()).toEqual(['file.delete'])
})
