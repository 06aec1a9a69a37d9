/*
 * Checks that `clearRemoteState` brings the model back to a fresh one except for the surviving
 * fields, and in which order it works.
 */
import { expect, test } from 'vitest'
import { newClientEntry } from '../clients/entry.ts'
import { createSessionModel } from '../model.ts'
import { createTestClient, createTestCore } from '../testing.ts'
import { createReset } from './reset.ts'

test('the server is forgotten, the choices of the user stay, and the empty tree comes last', () => {
  const steps: string[] = []
  const core = createTestCore({ emitOwnTalkingIfChanged: () => steps.push('own talking') })
  const { model, broadcasts } = core
  const survivors = {
    state: 'reconnecting' as const,
    client: createTestClient(),
    connectGeneration: 3,
    connectedAddress: 'voice',
    away: true,
    awayMessage: 'Tea',
  }
  Object.assign(model, survivors, {
    ownChannelId: 7n,
    channelsInitialized: true,
    serverProperties: { lt: '1' },
  })
  // Gives the reset step below something to count: "1 client" proves that the parts are reset
  // while the model is still full. The part without a `reset` shows that having one is optional.
  model.clientMap.set(5, newClientEntry(5))
  const { clearRemoteState } = createReset(core, [
    {},
    { reset: () => steps.push(`${model.clientMap.size} client`) },
  ])
  clearRemoteState()
  expect(model).toEqual({ ...createSessionModel(), ...survivors })
  expect(steps).toEqual(['1 client', 'own talking'])
  expect(broadcasts).toEqual([{ event: 'connection.treeChanged', payload: [] }])
})
