// @vitest-environment jsdom

import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import { act } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { client } from '../testing/two-servers.ts'
import { createEmptyWhisperList } from './lists.ts'
import { loadWhisperLists, saveWhisperLists } from './stored-lists.ts'

const store = useClientStore.getState
const channel = (id: number, name: string, children: TreeNode[] = []): TreeNode => ({
  ...{ id: `ch-${id}`, type: 'channel', name, parentId: null },
  children,
})
const nobody: TreeNode = { ...client(9, 'Nobody'), meta: { clid: 9 } }
const house = channel(1, 'House', [
  client(1, 'Ada', ['self']),
  client(5, 'Bob'),
  nobody,
  channel(2, 'Attic', [channel(3, 'Box')]),
])
const spacer: TreeNode = { ...channel(4, '---'), flags: ['spacer'] }

beforeEach(() => {
  localStorage.clear()
  connectBridge()
  resetStore({
    tree: [spacer, house],
    serverInfo: { uniqueId: 'one' } as ServerInfo,
    connectionState: 'connected',
  })
})

async function open() {
  const page = await drawDialogs()
  await act(async () => store().openDialog('whisperListsDialogOpen', true))
  const row = (name: string) =>
    [...page.querySelectorAll('[data-row]')].find((row) => row.textContent!.includes(name))!
  return {
    page,
    rows: () =>
      [...page.querySelectorAll('[data-row] td:first-child')].map(({ textContent }) => textContent!.trim()),
    click: (name: string) =>
      act(async () =>
        [...page.querySelectorAll('button')].find(({ textContent }) => textContent === name)!.click(),
      ),
    add: (name: string, shiftKey = false) =>
      fire(row(name).querySelector('td')!, new MouseEvent('dblclick', { bubbles: true, shiftKey })),
  }
}
const targets = () => loadWhisperLists()[0]!.targets.map(({ label }) => label)

test('a list takes people and channels, each once and none that cannot be found again', async () => {
  const { page, rows, click, add } = await open()
  await click('Erste Liste anlegen')
  expect(rows()).toEqual(['House', 'Bob', 'Nobody', 'Attic', 'Box'])
  for (const name of ['Bob', 'Bob', 'Nobody']) await add(name)
  expect([targets(), store().eventLog.length]).toEqual([['Bob'], 1])
  await add('House', true)
  expect(targets()).toEqual(['Bob', 'House', 'Attic', 'Box'])
  await type(page.querySelector('[type="search"]')!, ' AT')
  expect(rows()).toEqual(['Attic'])
})

test('a captured key belongs to the list, and Escape ends the capture alone', async () => {
  const { page, click } = await open()
  await click('Erste Liste anlegen')
  const press = (key: string, more = {}) =>
    fire(window, new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more }))
  await click('Nicht belegt')
  await press('Escape', { code: 'Escape' })
  await click('Nicht belegt')
  await press('Backspace', { code: 'Backspace' })
  expect(loadWhisperLists()[0]!.hotkey).toBe('backspace')
  await click('Backspace')
  await press('F8', { code: 'F8' })
  const button = () => [...page.querySelectorAll('button')].find(({ textContent }) => textContent === 'F8')
  expect([loadWhisperLists()[0]!.hotkey, button()]).toEqual(['f8', expect.anything()])
  await fire(button()!, new MouseEvent('contextmenu', { bubbles: true, cancelable: true }))
  expect(loadWhisperLists()[0]!.hotkey).toBe('')
})

test('a key names the other list that has it', async () => {
  saveWhisperLists(['Bob', 'Cara'].map((name) => ({ ...createEmptyWhisperList(name), hotkey: 'f8' })))
  const { page } = await open()
  expect(page.querySelector('.whisper-fields .warn')?.textContent).toBe('Auch für „Cara“')
})

test('people learn when their lists are not kept', async () => {
  const { click } = await open()
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  await click('Erste Liste anlegen')
  expect([loadWhisperLists().length, store().eventLog[0]?.level]).toEqual([1, 'error'])
  vi.restoreAllMocks()
})
