// @vitest-environment jsdom

import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { PermissionOverviewEntry } from '@brondal/shared/permissions/records.ts'
import { expect, test } from 'vitest'
import { useClientStore } from '../../store/client-store.ts'
import { connectBridge } from '../../testing/bridge.ts'
import { drawDialogs } from '../../testing/dialogs.tsx'
import { fire, type } from '../../testing/draw.tsx'
import { resetStore } from '../../testing/store.ts'

const channel = (id: number, name: string): TreeNode => ({
  id: `ch-${id}`,
  type: 'channel',
  name,
  parentId: null,
})

const row = (type: number, id1: number, id2: number, value: number): PermissionOverviewEntry => ({
  ...{ type, id1, id2, value, permissionId: 1, negated: false, skip: type === 2, granted: false },
})

test('people read who gives a permission in which channel, and which answer counts', async () => {
  const { invoke } = connectBridge((name, payload) => {
    const { channelId } = Object(payload)
    if (name === 'permissions.getCatalog') return { permissions: [{ id: 1, name: 'i_talk' }], groups: [] }
    if (name === 'permissions.listGroups') return [{ id: 6, name: 'Admins' }]
    return [row(0, 6, 0, 10), row(0, 7, 0, 5), row(2, 3, 0, 20), row(3, channelId, 8, 30), row(9, 3, 0, 1)]
  })
  resetStore({
    activeConnectionId: 'home',
    tree: [channel(3, 'Lobby'), channel(4, 'Garden')],
    adminTool: { mode: 'permissionOverview', targetDatabaseId: 5, targetChannelId: 3 },
  })
  const page = await drawDialogs()
  const rows = () =>
    [...page.querySelectorAll('[data-row]')].map((line) =>
      [...line.querySelectorAll('td')].map(({ textContent }) => textContent).join(' | '),
    )
  expect(rows()).toEqual([
    'i_talk | 10 | Admins | —',
    'i_talk | 5 | Servergruppe 7 | —',
    'i_talk | 20 | Lobby | Überspringen',
    'i_talkWirksam | 30 | Channelgruppe 8 · Lobby | —',
    'i_talk | 1 | #9:3 | —',
  ])

  const search = page.querySelector<HTMLInputElement>('[type="search"]')!
  await type(search, 'LOBBY')
  expect(rows()).toHaveLength(2)
  const choice = page.querySelector('select')!
  choice.value = '4'
  await fire(choice, new Event('change', { bubbles: true }))
  expect(search.value).toBe('')
  expect(rows()).toContain('i_talkWirksam | 30 | Channelgruppe 8 · Garden | —')
  expect(invoke).toHaveBeenLastCalledWith('permissions.listGroups', { target: 'channel', live: true }, 'home')
  expect(useClientStore.getState().adminTool).not.toBeNull()
})
