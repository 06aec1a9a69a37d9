// @vitest-environment jsdom
import { act } from 'react'
import { expect, test } from 'vitest'
import { pendingConfirmation, settleConfirmation } from '../../dialogs/confirm.ts'
import { connectBridge } from '../../testing/bridge.ts'
import { draw, fire } from '../../testing/draw.tsx'
import { resetStore } from '../../testing/store.ts'
import { ServerGroupAssignmentDialog } from './ServerGroupAssignmentDialog.tsx'

test('a box shows what the server says, and a dash where it says nothing', async () => {
  window.location.hash = 'server-group-assignment?clientId=5&nickname=Bert&isSelf=0&connectionId=home'
  const refused = new Set<string>()
  const { invoke } = connectBridge((name, payload) => {
    const { groupId } = Object(payload)
    if (refused.has(name)) throw new Error('Fehlendes Recht')
    if (name === 'permissions.resolveClientDatabaseId') return { clientDatabaseId: 12 }
    if (name === 'permissions.listGroups') return [6, 7, 8].map((id) => ({ id, name: 'Group', iconId: 0 }))
    if (groupId === 8 && name === 'permissions.listGroupClients') throw new Error('Unbekannt')
    return groupId === 6 ? [{ clientDatabaseId: 12 }] : [{ clientDatabaseId: 5 }]
  })
  resetStore({ activeConnectionId: 'home' })
  const page = await draw(<ServerGroupAssignmentDialog />)
  const boxes = () => [...page.querySelectorAll('input')]
  const shown = () => boxes().map(({ checked, indeterminate }) => (indeterminate ? '–' : checked ? 'x' : ' '))
  const click = (index: number) => fire(boxes()[index]!, new MouseEvent('click', { bubbles: true }))
  expect(page.textContent).toContain('Server Gruppen — Bert')
  expect(shown()).toEqual(['x', ' ', '–'])

  await click(1)
  expect(invoke).toHaveBeenLastCalledWith(
    'permissions.addGroupClient',
    { groupId: 7, clientDatabaseId: 12 },
    'home',
  )
  expect(shown()).toEqual(['x', 'x', '–'])
  refused.add('permissions.removeGroupClient')
  await click(0)
  expect(shown()).toEqual(['x', 'x', '–'])
  expect(page.querySelector('[role="alert"]')!.textContent).toBe('Fehlendes Recht')
})

test('what the server tells while people are asked whether they want to leave a group is not lost', async () => {
  window.location.hash = 'server-group-assignment?clientDatabaseId=12&isSelf=1&connectionId=home'
  const slow = Promise.withResolvers<{ clientDatabaseId: number }[]>()
  const { invoke } = connectBridge((name, payload) => {
    if (name === 'permissions.listGroups') return [6, 7].map((id) => ({ id, name: 'Group', iconId: 0 }))
    if (name !== 'permissions.listGroupClients') return undefined
    return Object(payload).groupId === 7 ? slow.promise : [{ clientDatabaseId: 12 }]
  })
  resetStore({ activeConnectionId: 'home' })
  const page = await draw(<ServerGroupAssignmentDialog />)
  const click = (index: number) =>
    fire(page.querySelectorAll('input')[index]!, new MouseEvent('click', { bubbles: true }))

  await click(0)
  await act(async () => slow.resolve([]))
  await act(async () => settleConfirmation(pendingConfirmation()!.id, true))
  await click(1)
  const changes = invoke.mock.calls.map(([name]) => name).filter((name) => /(?:add|remove)Group/.test(name))
  expect(changes).toEqual(['permissions.removeGroupClient', 'permissions.addGroupClient'])
})
