/*
 * Checks the lookup of operations at run time and the types derived from the table at compile
 * time.
 */
import { expect, expectTypeOf, test } from 'vitest'
import {
  type EventPayload,
  IPC_CHANNELS,
  operationOf,
  type RequestInput,
  type RequestPayload,
  type RequestReply,
} from './index.ts'

test('an operation is found by its channel, and nothing else is', () => {
  expect(operationOf('connection.connect')).toBe(IPC_CHANNELS['connection.connect'])
  // The whole text is one key, so neither a bare family nor a longer path matches, and inherited
  // names stay out through `Object.hasOwn`.
  for (const channel of [
    '',
    'connection',
    'connection.constructor',
    '__proto__.toString',
    'connection.connect.x',
  ])
    expect(operationOf(channel), channel).toBeUndefined()
})

// Only the type checker can fail this test, as `expectTypeOf` asserts nothing at run time.
test('callers and handlers are typed by the table', () => {
  expectTypeOf<RequestInput<'connection.pokeClient'>>().toEqualTypeOf<{
    clientId: number
    message?: string
  }>()
  expectTypeOf<RequestPayload<'connection.pokeClient'>>().toEqualTypeOf<{
    clientId: number
    message: string
  }>()
  expectTypeOf<RequestReply<'contextMenu.show'>>().toEqualTypeOf<string | null>()
  expectTypeOf<EventPayload<'connection.stateChanged'>['state']>().toEqualTypeOf<
    'disconnected' | 'connecting' | 'connected' | 'reconnecting' | 'error'
  >()
  expectTypeOf<EventPayload<'connection.pokeReceived'>['connectionId']>().toEqualTypeOf<string>()
  // Optional only because the payload lists the field itself; `EventPayload` would add a plain
  // string.
  expectTypeOf<EventPayload<'connection.soundTriggered'>['connectionId']>().toEqualTypeOf<
    string | undefined
  >()
})
