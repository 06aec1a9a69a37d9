// @vitest-environment jsdom
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { act } from 'react'
import { expect, test } from 'vitest'
import { useClientStore } from '../../store/client-store.ts'
import { connectBridge } from '../../testing/bridge.ts'
import { draw, fire, type } from '../../testing/draw.tsx'
import { resetStore } from '../../testing/store.ts'
import { PermissionEditorDialog } from './PermissionEditorDialog.tsx'

const info = (name: string, description: string) => ({ id: 1, name, description })
const permissions = [
  info('b_kick', 'Remove people'),
  info('i_talk', 'Be heard'),
  info('b_poke', 'Nudge people'),
  info('b_ban', 'Keep people out'),
]

test('people find a permission, and give and take it', async () => {
  window.location.hash = 'permission-editor?connectionId=home'
  const { invoke } = connectBridge((name) => {
    if (name === 'permissions.getCatalog')
      return { permissions, groups: [{ id: 'all', name: 'All', permissions, children: [] }] }
    if (name === 'permissions.listGroups') return [{ id: 6, name: 'Admins', type: 1, sortId: 0 }]
    return name === 'permissions.listValues'
      ? [
          { name: 'b_poke', value: 0, granted: 75 },
          { name: 'b_ban', value: 0, negated: true },
        ]
      : undefined
  })
  resetStore({ activeConnectionId: 'home' })
  const page = await draw(<PermissionEditorDialog />)
  const rows = () =>
    [...page.querySelectorAll('.permission-table [data-row] td:first-child')].map((cell) => cell.textContent)
  const field = (label: string) => page.querySelector<HTMLInputElement>(`[aria-label="${label}"]`)!
  const click = (element: Element) => fire(element, new MouseEvent('click', { bubbles: true }))
  const changes = () =>
    invoke.mock.calls
      .filter(([name]) => /Value$/.test(name))
      .map(([name, change]) => [name, Object(change).value])

  expect(rows()).toEqual(['▾All', 'b_kick', 'i_talk', 'b_poke', 'b_ban'])
  await type(page.querySelector('[type="search"]')!, ' PEOPLE')
  expect(rows()).toEqual(['▾All', 'b_kick', 'b_poke', 'b_ban'])
  const isZero = () => field('b_ban: Wert').indeterminate
  expect(isZero()).toBe(true)
  for (const name of ['b_kick', 'b_kick', 'b_ban', 'b_poke']) await click(field(`${name}: Wert`))
  expect(changes()).toEqual([
    ['permissions.setValue', 1],
    ['permissions.removeValue', undefined],
    ['permissions.removeValue', undefined],
    ['permissions.setValue', 1],
  ])
  expect(isZero()).toBe(false)

  // Whoever only passes by with the Tab key takes nothing away.
  await fire(field('b_poke: Granted'), new FocusEvent('focusin', { bubbles: true }))
  await fire(field('b_poke: Granted'), new FocusEvent('focusout', { bubbles: true }))
  expect(changes()).toHaveLength(4)
  expect(page.querySelector('.permission-table [aria-selected="true"]')!.textContent).toContain('b_poke')
})

test.each([
  { what: 'group', tab: 'groups-server&groupId=7', note: 'Diese Gruppe gibt es nicht mehr' },
  { what: 'channel', tab: 'channel&channelId=7', note: 'Diesen Channel gibt es nicht mehr' },
])('when a $what goes while it is edited, no click changes another one', async ({ tab, note }) => {
  window.location.hash = `permission-editor?connectionId=home&tab=${tab}`
  let ids = [6, 7]
  const channels = () => ids.map((id) => ({ id: `ch-${id}`, type: 'channel' as const, name: `${id}` }))
  connectBridge((name) => {
    if (name === 'permissions.getCatalog')
      return { permissions, groups: [{ id: 'all', name: 'All', permissions, children: [] }] }
    return name === 'permissions.listGroups' ? ids.map((id) => ({ id, name: `${id}`, type: 1 })) : []
  })
  resetStore({ activeConnectionId: 'home', tree: channels() as TreeNode[] })
  const page = await draw(<PermissionEditorDialog />)
  const selected = () => page.querySelector('.subjects [aria-selected="true"]')?.textContent
  const fields = () => page.querySelectorAll('.permission-table input').length
  expect([selected()?.[0], fields() > 0]).toEqual(['7', true])
  const lookAgain = () =>
    act(async () => {
      useClientStore.setState({ tree: channels() as TreeNode[] })
      window.dispatchEvent(new FocusEvent('focus'))
    })
  ids = [6]
  await lookAgain()
  await lookAgain()
  expect([selected(), fields()]).toEqual([undefined, 0])
  expect(page.querySelector('.values')!.textContent).toContain(note)
})

test('whoever is put into a group elsewhere is in it here as soon as people look again', async () => {
  window.location.hash = 'permission-editor?connectionId=home'
  const members: { clientDatabaseId: number; nickname: string }[] = []
  connectBridge((name) => {
    if (name === 'permissions.getCatalog') return { permissions: [], groups: [] }
    if (name === 'permissions.listGroups') return [{ id: 6, name: 'Admins', type: 1, sortId: 0 }]
    return name === 'permissions.listGroupClients' ? [...members] : []
  })
  resetStore({ activeConnectionId: 'home' })
  const page = await draw(<PermissionEditorDialog />)
  await fire(page.querySelector('[aria-pressed]')!, new MouseEvent('click', { bubbles: true }))
  expect(page.textContent).toContain('0 Mitglieder')
  members.push({ clientDatabaseId: 2, nickname: 'Bert' })
  await act(async () => window.dispatchEvent(new FocusEvent('focus')))
  expect(page.textContent).toContain('1 Mitglied')
})
