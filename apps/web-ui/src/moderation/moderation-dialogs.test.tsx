// @vitest-environment jsdom
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { act } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { saveMessagePresets } from '../message-presets/message-presets.ts'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'

const person = (clid: number, uid: string): TreeNode => ({
  id: `u-${clid}`,
  type: 'user',
  parentId: null,
  name: uid,
  meta: { clid, uid },
})

beforeEach(() => {
  localStorage.clear()
  resetStore({ activeConnectionId: 'home', tree: [person(7, 'ada'), person(8, 'bob')] })
})

const submit = (page: HTMLElement) => act(async () => page.querySelector('form')!.requestSubmit())

test('a refused kick stays open with its reason, and the next one begins anew', async () => {
  let refuse = (_error: Error) => {}
  const { invoke } = connectBridge(
    () =>
      new Promise((_, reject) => {
        refuse = reject
      }),
  )
  const kick = (clientId: number, nickname: string) =>
    act(async () => useClientStore.getState().openDialog('kickRequest', { clientId, nickname, reasonId: 4 }))
  saveMessagePresets('kick', [{ id: 'spam', message: 'Bitte nicht so laut' }])
  const page = await drawDialogs()
  await kick(7, 'Ada')
  const reason = () => page.querySelector('input')!
  await type(reason(), 'zu laut')
  const presets = page.querySelector('select')!
  presets.value = 'Bitte nicht so laut'
  await fire(presets, new Event('change', { bubbles: true }))
  await submit(page)
  expect(invoke).toHaveBeenCalledExactlyOnceWith(
    'connection.kickClient',
    { clientId: 7, reasonId: 4, reason: 'Bitte nicht so laut' },
    'home',
  )

  await act(async () => refuse(new Error('Keine Berechtigung')))
  expect(page.querySelector('[role="alert"]')!.textContent).toBe('Keine Berechtigung')
  expect(reason().value).toBe('Bitte nicht so laut')
  await kick(8, 'Bob')
  expect(reason().value).toBe('')
  expect(page.querySelector('[role="alert"]')).toBeNull()
})

test.each([
  { typed: '3600', seconds: 3600 },
  { typed: '1h', seconds: 3600 },
  { typed: '', seconds: 0 },
  { typed: 'bald', refusal: 'nicht zu lesen' },
])('a ban for "$typed" is sent with its seconds, or refused', async ({ typed, seconds, refusal }) => {
  const { invoke } = connectBridge()
  const page = await drawDialogs()
  await act(async () => useClientStore.getState().openDialog('banRequest', { clientId: 7, nickname: 'Ada' }))
  const duration = page.querySelector<HTMLInputElement>('label:last-of-type input')!
  await type(duration, typed)
  // Whoever clicks on the button leaves the field first.
  await fire(duration, new FocusEvent('focusout', { bubbles: true }))
  await submit(page)
  const bans = invoke.mock.calls.filter(([name]) => name === 'connection.banClient')
  const ban = { clientId: 7, reason: '', durationSeconds: seconds }
  expect(bans).toEqual(refusal ? [] : [['connection.banClient', ban, 'home']])
  if (refusal) expect(page.querySelector('[role="alert"]')!.textContent).toContain(refusal)
  else expect(page.querySelector('dialog')).toBeNull()
})

test('who left is banned by unique id, and not whoever got their client id', async () => {
  const { invoke } = connectBridge()
  const page = await drawDialogs()
  const { openDialog } = useClientStore.getState()
  await act(async () => openDialog('banRequest', { clientId: 7, uniqueId: 'ada', nickname: 'Ada' }))
  await act(async () => useClientStore.setState({ tree: [person(7, 'eve')] }))
  await submit(page)
  const ban = { uid: 'ada', reason: '', durationSeconds: 0 }
  expect(invoke).toHaveBeenCalledExactlyOnceWith('connection.addBan', ban, 'home')
})
