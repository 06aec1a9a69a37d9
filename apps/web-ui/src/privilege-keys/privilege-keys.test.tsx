// @vitest-environment jsdom
import { codedError } from '@brondal/shared/errors/error-codes.ts'
import { act } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { type } from '../testing/draw.tsx'
import { connectServerTabs, type TestServer } from '../testing/server-tabs.ts'
import { resetStore } from '../testing/store.ts'

const server = (name: string): TestServer => ({
  name,
  address: name,
  tree: [{ id: 'server-root', type: 'server', name, parentId: null }],
})

beforeEach(() => resetStore())

test('a server without an administrator asks for its key once, where people see it', async () => {
  const keys: unknown[] = []
  const { emit } = connectServerTabs([server('old'), server('new')], {
    'connection.usePrivilegeKey': (payload, connectionId) => {
      keys.push([payload, connectionId])
      if (keys.length === 1) throw codedError('privilege-key-invalid')
    },
  })
  const page = await drawDialogs()
  const { bootstrap, setActiveConnection } = useClientStore.getState()
  const connect = (address: string) =>
    act(async () => {
      await window.brondal!.invoke('connection.connect', { address, nickname: 'Ada', newTab: true })
    })
  await act(bootstrap)
  await connect('old')
  await connect('new')
  await act(() => setActiveConnection('tab-1'))
  await act(async () =>
    emit('connection.privilegeKeyRequested', { connectionId: 'tab-2', serverName: 'new' }),
  )
  expect(page.textContent).toBe('')

  await act(() => setActiveConnection('tab-2'))
  expect(page.textContent).toContain('Dieser Server ist neu')
  // People write in the chat by now.
  expect(document.activeElement).toBe(document.body)
  await act(async () => page.querySelector<HTMLElement>('footer button')!.click())
  const submit = () => act(async () => page.querySelector('form')!.requestSubmit())
  await type(page.querySelector('input')!, ' key ')
  await submit()
  expect(page.querySelector('[role="alert"]')!.textContent).toBe(
    'Falscher Berechtigungsschlüssel, bitte prüfen.',
  )
  await submit()
  expect(keys).toEqual(Array(2).fill([{ token: 'key' }, 'tab-2']))
  expect(page.textContent).toBe('')

  const askAgain = () =>
    act(async () => emit('connection.privilegeKeyRequested', { connectionId: 'tab-2', serverName: 'new' }))
  await askAgain()
  expect(page.textContent).toContain('Dieser Server ist neu')
  await act(() => setActiveConnection('tab-1'))
  await act(() => setActiveConnection('tab-2'))
  expect(page.textContent).toBe('')

  await askAgain()
  await act(async () =>
    emit('connection.administratorTold', { connectionId: 'tab-2', hasAdministrator: true }),
  )
  expect(page.textContent).toBe('')
})
