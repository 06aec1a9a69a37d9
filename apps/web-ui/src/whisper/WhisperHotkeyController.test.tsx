// @vitest-environment jsdom
import { act } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw } from '../testing/draw.tsx'
import { client } from '../testing/two-servers.ts'
import { createEmptyWhisperList } from './lists.ts'
import { saveWhisperLists } from './stored-lists.ts'
import { WhisperHotkeyController } from './WhisperHotkeyController.tsx'

beforeEach(() => localStorage.clear())

test('the main process knows the keys of the lists, and hears of each change once', async () => {
  const { invoke, served } = connectBridge(() => {
    throw new Error('not now')
  })
  served.push('voice.configureWhisperHolds')
  vi.spyOn(console, 'warn').mockReturnValue()
  const told = () => invoke.mock.calls.map(([, payload]) => (payload as { holds: unknown[] }).holds.length)
  await draw(<WhisperHotkeyController />)
  const list = { ...createEmptyWhisperList('Friends'), hotkey: 'f8' }
  await act(async () => saveWhisperLists([list]))
  await act(async () => useClientStore.setState({ tree: [client(5, 'Bob')] }))
  expect(told()).toEqual([0, 1])
  await act(async () => saveWhisperLists([{ ...list, name: 'Enemies' }]))
  expect(told()).toEqual([0, 1, 1])
})
