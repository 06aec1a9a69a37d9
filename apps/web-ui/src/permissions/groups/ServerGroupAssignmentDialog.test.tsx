// @vitest-environment jsdom
import { expect, test } from 'vitest'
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
