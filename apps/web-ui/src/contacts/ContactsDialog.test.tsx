// @vitest-environment jsdom

import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import { act } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { settleConfirmation } from '../dialogs/confirm.ts'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { client } from '../testing/two-servers.ts'
import type { ContactsTarget } from './ContactsDialog.tsx'
import { CLIENT_DRAG } from './client-drag.ts'
import { getContact, loadContacts, upsertContact } from './contacts.ts'
import { DEFAULT_IGNORE } from './defaults.ts'

const store = useClientStore.getState
/**
 * The meta is replaced by one with a clid alone, so this client is in the tree but has no unique
 * id.
 */
const nobody: TreeNode = { ...client(9, 'Nobody'), meta: { clid: 9 } }
const tree: TreeNode[] = [
  {
    ...{ id: 'ch-1', type: 'channel', name: 'Lobby', parentId: null },
    children: [client(1, 'Ada', ['self']), client(5, 'Bob'), client(6, 'Eve'), nobody],
  },
]

beforeEach(() => {
  localStorage.clear()
  connectBridge()
  resetStore({
    tree,
    serverInfo: { uniqueId: 'home', name: 'Home' } as ServerInfo,
    connectionState: 'connected',
  })
})

/**
 * Opens the dialog through the store, as the program does, and returns helpers that look at the
 * page anew on each call, since rows and fields change between steps.
 */
async function open(target: ContactsTarget = true) {
  const page = await drawDialogs()
  await act(async () => store().openDialog('contactsDialogOpen', target))
  const click = (text: string) => {
    const controls = [...page.querySelectorAll<HTMLElement>('button, label, [data-row] td')]
    // A text that no control has leaves this undefined, and the test fails at the click.
    const control = controls.find(({ textContent }) => textContent?.trim() === text)!
    return act(async () => control.click())
  }
  return {
    page,
    click,
    // The first cell of a row holds the icon and then the label, so the last child is the label.
    chosen: () => page.querySelector('[aria-selected="true"][data-row] td')?.lastChild?.textContent,
    customName: () => page.querySelector<HTMLInputElement>('.contact-details input')!,
    async drop(dragged: string) {
      // A plain event with a handmade dataTransfer is enough, since the handler reads nothing but
      // getData from it.
      const drop = new Event('drop', { bubbles: true, cancelable: true })
      const dataTransfer = { types: [CLIENT_DRAG], getData: () => dragged }
      await fire(page.querySelector('.contact-list')!, Object.assign(drop, { dataTransfer }))
    },
  }
}
const dragged = (nodeId: string) => JSON.stringify({ nodeId })

test('people become contacts when they are dropped in, and are called as people like', async () => {
  const { drop, chosen, customName, click } = await open()
  // Data that cannot be parsed, oneself, a channel and a node that is not in the tree: none of
  // them adds a contact or logs anything.
  for (const other of ['', '{', dragged('u-1'), dragged('ch-1'), dragged('u-44')]) await drop(other)
  expect([loadContacts(), store().eventLog]).toEqual([[], []])
  await drop(dragged('u-9'))
  // Here the client is found, and the missing unique id is told as a warning.
  expect([loadContacts(), store().eventLog[0]?.level]).toEqual([[], 'warn'])

  // The drop also selects Bob, so the name field and the switches that follow are his.
  await drop(dragged('u-5'))
  await type(customName(), 'Bobby')
  await click('Ignorieren')
  await click('Stummschalten')
  // Audio is kept by clid and contacts by unique id; the mute has found its way from one to the
  // other.
  expect(store().clientAudio[5]?.muted).toBe(true)
  await drop(dragged('u-6'))
  expect(chosen()).toBe('[Eve] Eve')
  // A second drop only refreshes the nickname. The custom name and the mute from before have to
  // survive it.
  await drop(dragged('u-5'))
  expect(chosen()).toBe('[Bobby] Bob')
  expect(getContact('uid-Bob')).toMatchObject({ ignore: { mute: true }, lastSeenServer: 'Home' })
})

test('only what people change of a contact changes whether they are heard', async () => {
  upsertContact('uid-Bob', { nickname: 'Bob' })
  // Muted by hand, while the contact itself does not silence Bob. Neither a new name nor a change
  // from one unblocked status to another may lift that.
  store().setClientLocalAudio(5, { muted: true })
  const { customName, click } = await open()
  await type(customName(), 'Bobby')
  await click('Freund')
  expect(store().clientAudio[5]?.muted).toBe(true)

  // Cleared first, so that the mute below can only come from blocking.
  store().setClientLocalAudio(5, { muted: false })
  await click('Blockiert')
  expect(getContact('uid-Bob')).toMatchObject({ whisper: 'deny', ignore: { mute: true, privateChat: true } })
  expect(store().clientAudio[5]?.muted).toBe(true)
  await click('Bekannter')
  // Leaving 'blocked' brings back the plain flags and whisper, and lifts the mute too.
  expect(getContact('uid-Bob')).toMatchObject({ whisper: 'allow', ignore: DEFAULT_IGNORE })
  expect(store().clientAudio[5]?.muted).toBe(false)
})

test('a contact that is removed is heard again, and the next one takes its place', async () => {
  upsertContact('uid-Bob', { nickname: 'Bob' })
  upsertContact('uid-Eve', { nickname: 'Eve', ignore: { ...DEFAULT_IGNORE, mute: true } })
  store().setClientLocalAudio(6, { muted: true })
  // Bob comes first by name, so Eve is chosen only because the target asks for her.
  const { page, chosen, click } = await open({ uniqueId: 'uid-Eve' })
  expect(chosen()).toBe('[Eve] Eve')
  await click('Kontakt entfernen')
  // The click has only raised the question; the contact goes once it is answered.
  await act(async () => settleConfirmation(1, true))
  // With Eve gone the choice falls to the first contact left, and her mute is lifted.
  expect([chosen(), store().clientAudio[6]?.muted]).toEqual(['[Bob] Bob', false])

  await click('Standardwerte')
  // While the defaults are edited no row is marked, though a contact is still chosen underneath.
  expect(chosen()).toBeUndefined()
  await click('Whisper ablehnen')
  // Eve was removed above, so this creates her anew from the defaults just set. An existing
  // contact would have kept its own whisper setting.
  await act(async () => upsertContact('uid-Eve', {}))
  expect(getContact('uid-Eve')?.whisper).toBe('deny')
  await fire(
    page.querySelector('[role="dialog"]')!,
    new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }),
  )
  expect(store().contactsDialogOpen).toBeNull()
})
