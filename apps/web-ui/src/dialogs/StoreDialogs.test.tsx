// @vitest-environment jsdom
import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import { act } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { DIALOGS, useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { draw, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { StoreDialogs } from './StoreDialogs.tsx'

const ada = { clientId: 7, nickname: 'Ada', reasonId: 4 } as const
beforeEach(() => resetStore({ activeConnectionId: 'home', serverInfo: { uniqueId: 'home' } as ServerInfo }))

test('a dialog whose file is gone says so, and the window goes on', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(DIALOGS.banRequest, 'load').mockRejectedValueOnce(new Error('Failed to fetch'))
  const page = await draw(
    <>
      <main>Chat</main>
      <StoreDialogs />
    </>,
  )
  const { openDialog } = useClientStore.getState()
  await act(async () => openDialog('banRequest', { clientId: 7, nickname: 'Ada' }))
  expect(useClientStore.getState()).toMatchObject({
    banRequest: null,
    eventLog: [{ text: 'Das Fenster konnte nicht geladen werden. Starte das Programm neu.' }],
  })
  expect(page.textContent).toBe('Chat')
})

test.each([
  {
    when: 'somebody else is its target',
    change: () => useClientStore.getState().openDialog('kickRequest', { ...ada, nickname: 'Bob' }),
  },
  { when: 'another tab is shown', change: () => useClientStore.setState({ activeConnectionId: 'other' }) },
  {
    when: 'the tab has another server',
    change: () => useClientStore.setState({ serverInfo: { uniqueId: 'other' } as ServerInfo }),
  },
])('a dialog begins anew when $when, and the one before closes nothing', async ({ change }) => {
  const kicking = Promise.withResolvers<void>()
  connectBridge(() => kicking.promise)
  const page = await drawDialogs()
  await act(async () => useClientStore.getState().openDialog('kickRequest', ada))
  await type(page.querySelector('input')!, 'zu laut')
  await act(async () => page.querySelector('form')!.requestSubmit())

  await act(async () => change())
  expect([page.querySelector('input')!.value, page.querySelector('dialog')!.ariaBusy]).toEqual(['', 'false'])
  await act(async () => kicking.resolve())
  expect(page.querySelector('dialog')).not.toBeNull()
})
