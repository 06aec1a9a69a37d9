// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import { client, connectToBoth } from '../testing/two-servers.ts'

beforeEach(() => localStorage.clear())

test('a refused password is told where it was typed, other refusals in passing', async () => {
  const refuse = (message: string) => () => Promise.reject(new Error(message))
  const { state } = await connectToBoth({
    'connection.joinChannel': refuse('Channel-Passwort ist falsch'),
    'connection.moveClients': refuse('Unzureichende Client-Berechtigungen'),
  })
  await state().joinChannel('ch-2')
  await state().joinChannel('ch-2', 'guess')
  expect(state().channelPasswordError).toBe('Channel-Passwort ist falsch')

  state().addNodesToSelection(['u-5', 'ch-1', 'u-1'])
  const ids = state().resolveMoveClientIds(client(5, 'Eve'))
  await state().moveClientsToChannel(ids, 'ch-1', 'secret')
  expect([ids, state().uiToast, state().selectedNodeIds]).toEqual([
    [5, 1],
    'Unzureichende Client-Berechtigungen',
    [],
  ])
})
