// @vitest-environment jsdom
import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { connectBridge } from '../testing/bridge.ts'
import { draw } from '../testing/draw.tsx'
import { AppBootGate } from './AppBootGate.tsx'
import { useCloseWhenPinnedConnectionEnds } from './pinned-window.ts'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

test('the main view waits for the main process, and comes even after the notice', async () => {
  const page = await draw(<AppBootGate>main view</AppBootGate>)
  expect(page.textContent).toBe('')
  await act(() => vi.advanceTimersByTimeAsync(2500))
  expect(page.textContent).toContain('npm start')

  connectBridge()
  await act(() => vi.advanceTimersByTimeAsync(16))
  expect(page.textContent).toBe('main view')
  expect((await draw(<AppBootGate>at once</AppBootGate>)).textContent).toBe('at once')
})

test('a pinned window survives a reconnect and closes once when its tab ends', async () => {
  const { emit } = connectBridge()
  const close = vi.spyOn(window, 'close').mockReturnValue()
  function Pinned() {
    useCloseWhenPinnedConnectionEnds('a')
    return null
  }
  await draw(<Pinned />)
  const tabs = (id: string, state: ConnectionState) => ({
    activeConnectionId: id,
    connections: [{ id, state, label: id, address: id }],
  })

  emit('connection.stateChanged', { connectionId: 'a', state: 'reconnecting' })
  emit('connection.stateChanged', { connectionId: 'b', state: 'disconnected' })
  emit('connection.tabsChanged', tabs('a', 'connecting'))
  expect(close).not.toHaveBeenCalled()

  emit('connection.tabsChanged', tabs('b', 'connected'))
  emit('connection.stateChanged', { connectionId: 'a', state: 'error' })
  expect(close).toHaveBeenCalledOnce()
})
