// @vitest-environment jsdom
import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { fire } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'

const lost = {
  title: 'Verbindung verloren',
  message: 'Timeout',
  reconnecting: true,
  connectionId: 'a',
  timestamp: 1,
}
const kicked = { title: 'Gekickt', message: 'Spam\nvon Eve', connectionId: 'b', timestamp: 2 }

beforeEach(() => {
  vi.useFakeTimers()
  resetStore()
})
afterEach(() => {
  vi.useRealTimers()
})

const show = (notice: typeof lost | typeof kicked) =>
  act(async () => useClientStore.getState().openDialog('disconnectNotice', notice))
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

test('a connection that comes back is mentioned for six seconds, a kick until people close it or are back', async () => {
  const page = await drawDialogs()
  await show(lost)
  await wait(5000)
  await show({ ...lost, timestamp: 2 })
  await wait(5999)
  expect(page.textContent).toContain('Timeout')
  await wait(1)
  expect(page.textContent).toBe('')

  const inState = (state: ConnectionState, id = 'a') =>
    act(async () => useClientStore.setState({ connections: [{ id, state, label: '', address: '' }] }))
  await show(lost)
  await inState('reconnecting')
  expect(page.textContent).toContain('Timeout')
  await inState('connected')
  expect(page.textContent).toBe('')

  await show(kicked)
  await wait(60_000)
  expect(page.textContent).toContain('Spam')
  expect(page.textContent).not.toContain('Wiederverbindung')
  await inState('connected', 'b')
  expect(page.textContent).toBe('')
})

test('cancelling ends the tab that the notice is of, and keeps what another tab tells', async () => {
  const closing = Promise.withResolvers<void>()
  const disconnect = vi.fn(async () => {
    useClientStore.getState().closeDialog('disconnectNotice')
    await closing.promise
  })
  resetStore({ disconnect, activeConnectionId: 'b' })
  const page = await drawDialogs()
  await show(lost)
  const cancel = [...page.querySelectorAll('button')].find(({ textContent }) =>
    textContent?.includes('abbrechen'),
  )!
  await act(async () => cancel.click())
  expect(disconnect).toHaveBeenCalledWith('a')

  await show(kicked)
  await act(async () => closing.resolve())
  expect(page.textContent).toContain('Spam')
})

test('a notice leaves the keyboard to whoever is writing', async () => {
  const page = await drawDialogs()
  const field = document.body.appendChild(document.createElement('input'))
  const notice = () => page.querySelector('[role=alert]')
  field.focus()
  await show(kicked)
  expect(document.activeElement).toBe(field)
  for (const key of [' ', 'Enter']) await fire(field, new KeyboardEvent('keydown', { key, bubbles: true }))
  expect(notice()).not.toBeNull()
  await fire(field, new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  expect(notice()).toBeNull()

  await show({ ...kicked, timestamp: 3 })
  const ok = page.querySelector<HTMLElement>('footer .primary')!
  ok.focus()
  await act(async () => ok.click())
  expect(notice()).toBeNull()
  expect(document.activeElement).toBe(field)

  // After a kick nothing else has the keyboard.
  await show({ ...kicked, timestamp: 4 })
  await fire(document.body, new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  expect(notice()).toBeNull()
})

test('behind an open dialog, where nobody sees it, a notice is also told in passing', async () => {
  await drawDialogs()
  await show(kicked)
  expect(useClientStore.getState().uiToast).toBeNull()
  document.body.appendChild(document.createElement('dialog')).open = true
  await show({ ...kicked, timestamp: 3 })
  expect(useClientStore.getState().uiToast).toBe('Gekickt: Spam\nvon Eve')
})
