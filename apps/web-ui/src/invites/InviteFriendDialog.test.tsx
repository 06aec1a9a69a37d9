// @vitest-environment jsdom
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { act } from 'react'
import { expect, test } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { client } from '../testing/two-servers.ts'

const garden: TreeNode = {
  id: 'ch-1',
  type: 'channel',
  name: 'Garden',
  parentId: null,
  children: [client(5, 'Bob')],
}

const server = (connectionId: string, address: string) => ({
  activeConnectionId: connectionId,
  connectionState: 'connected' as const,
  serverInfo: { address, uniqueId: address } as never,
  tree: [garden],
  selectedNodeId: null,
})

test('keys and passwords of one server stay out of the links to another', async () => {
  const { invoke } = connectBridge()
  resetStore(server('a', 'one.example'))
  const page = await drawDialogs()
  const link = () => page.querySelector('textarea')!.value
  const press = (text: string) =>
    act(async () => [...page.querySelectorAll('button')].find((b) => b.textContent === text)!.click())
  const target = { connectionId: 'a', channelId: 'ch-1' }
  await act(async () => useClientStore.getState().openDialog('inviteFriendOpen', target))

  // Without a community server, nobody would answer at a web link.
  expect(page.querySelectorAll('option')).toHaveLength(1)
  await press('Temporäres Passwort erstellen')
  const [, request, tab] = invoke.mock.calls.at(-1)! as [string, { password: string }, string]
  expect([request, tab]).toEqual([expect.objectContaining({ channelId: 1, durationSeconds: 604_800 }), 'a'])
  await press('Token hinzufügen')
  await type(page.querySelector('input:not([type])')!, 'key')
  expect(link()).toBe(`bdl2server://one.example?token=key&password=${request.password}&cid=1`)

  await act(async () => useClientStore.setState(server('b', 'two.example')))
  expect(link()).toBe('bdl2server://two.example')
  // Whoever has selected somebody can invite to their channel.
  await act(async () => useClientStore.setState({ selectedNodeId: 'u-5' }))
  await act(async () => page.querySelector<HTMLElement>('input[type=checkbox]')!.click())
  expect(link()).toBe('bdl2server://two.example?cid=1')
  await act(async () => useClientStore.setState({ connectionState: 'reconnecting' }))
  expect(link()).toBe('Bitte zuerst mit einem Server verbinden.')
})
