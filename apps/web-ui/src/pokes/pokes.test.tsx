// @vitest-environment jsdom
import { act } from 'react'
import { expect, test } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { draw, fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { client } from '../testing/two-servers.ts'
import { PokeReceivedWindow } from './PokeReceivedWindow.tsx'

const poke = (id: string, serverName = 'One') => ({
  id,
  invokerId: 5,
  invokerName: 'Bob',
  message: 'Tea? https://tea.example',
  serverName,
  timestamp: 1,
})

test('the window confirms no more than it shows, and no key that was meant for something else does it', async () => {
  const { invoke, emit } = connectBridge((name) => name === 'app.getReceivedPokes' && [poke('1')])
  const page = await draw(<PokeReceivedWindow />)
  await act(async () => emit('app.receivedPokesChanged', [poke('2', 'Two'), poke('1')]))
  expect([...page.querySelectorAll('li')].map((entry) => entry.lastElementChild!.textContent)).toEqual([
    'Tea? https://tea.example',
    'One',
  ])
  expect(page.querySelector('a')!.href).toBe('https://tea.example/')

  expect(document.activeElement).toBe(document.body)
  await fire(document.body, new KeyboardEvent('keydown', { key: ' ', bubbles: true }))
  expect(invoke).not.toHaveBeenCalledWith('app.dismissPokes', expect.anything())
  await act(async () => page.querySelector<HTMLElement>('.primary')!.click())
  expect(invoke).toHaveBeenCalledWith('app.dismissPokes', '2')
})

test('a poke that fails can be tried again, and nobody else gets it', async () => {
  const { invoke } = connectBridge(() => {
    throw new Error('Keine Berechtigung')
  })
  resetStore({ activeConnectionId: 'a', tree: [client(5, 'Bob')] })
  const page = await drawDialogs()
  await act(async () =>
    useClientStore
      .getState()
      .openDialog('pokeSendTarget', { clientId: 5, uniqueId: 'uid-Bob', nickname: 'Bob' }),
  )
  const send = () => act(async () => page.querySelector('form')!.requestSubmit())
  const alert = () => page.querySelector('[role=alert]')!.textContent
  await type(page.querySelector('input')!, 'Tea?')
  await send()
  expect(invoke).toHaveBeenCalledWith('connection.pokeClient', { clientId: 5, message: 'Tea?' }, 'a')
  expect([alert(), page.querySelector('input')!.value]).toEqual(['Keine Berechtigung', 'Tea?'])

  // Bob has left, and Eve got his client id.
  invoke.mockClear()
  await act(async () => useClientStore.setState({ tree: [client(5, 'Eve')] }))
  await send()
  expect([alert(), invoke.mock.calls]).toEqual(['Client „Bob“ ist nicht mehr verbunden.', []])
})
