// @vitest-environment jsdom
import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import { act } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { client } from '../testing/two-servers.ts'
import { createEmptyWhisperList } from './lists.ts'
import { saveWhisperLists } from './stored-lists.ts'
import { WhisperHotkeyController } from './WhisperHotkeyController.tsx'

beforeEach(() => {
  localStorage.clear()
  resetStore({ serverInfo: { uniqueId: 'one' } as ServerInfo, connectionState: 'connected' })
})

test('the main process knows the keys of the lists, and is told again after a failure only', async () => {
  let isDown = true
  const { invoke, served } = connectBridge(() => {
    if (isDown) throw new Error('not now')
  })
  served.push('voice.configureWhisperHolds')
  vi.spyOn(console, 'warn').mockReturnValue()
  const told = () => invoke.mock.calls.map(([, payload]) => (payload as { holds: unknown[] }).holds.length)
  await draw(<WhisperHotkeyController />)
  const list = { ...createEmptyWhisperList('Friends'), hotkey: 'f8' }
  await act(async () => saveWhisperLists([list]))
  expect(told()).toEqual([0, 1])

  isDown = false
  const showTree = () => act(async () => useClientStore.setState({ tree: [client(5, 'Bob')] }))
  for (let time = 0; time < 3; time++) await showTree()
  expect(told()).toEqual([0, 1, 1])
  await act(async () => saveWhisperLists([{ ...list, name: 'Enemies' }]))
  expect(told()).toEqual([0, 1, 1, 1])
})
