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

test.each([
  { way: 'they join', answered: 'connection.joinChannel', enter: 'joinChannel', who: [] },
  {
    way: 'they drag themselves into',
    answered: 'connection.moveClient',
    enter: 'moveClientsToChannel',
    who: [[1]],
  },
] as const)('people write at once in a channel that $way, and stay there when it is full', async (entry) => {
  const { answered, enter, who } = entry
  const answer = Promise.withResolvers<never>()
  const { state } = await connectToBoth({ [answered]: () => answer.promise })
  await state().setActiveConnection('tab-1')
  const { writingAsked } = state()
  const entering = (state()[enter] as (...given: unknown[]) => Promise<void>)(...who, 'ch-2')
  const place = { activeChatChannelId: 'ch-2', wantedChannelId: 'ch-2', writingAsked: writingAsked + 1 }
  expect(state()).toMatchObject(place)
  answer.reject(new Error('Maximale Client-Anzahl im Channel erreicht'))
  await entering
  expect(state()).toMatchObject(place)
})
