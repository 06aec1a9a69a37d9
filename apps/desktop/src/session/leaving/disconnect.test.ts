import { expect, test, vi } from 'vitest'
import { createTestClient, createTestSession } from '../testing.ts'

function connectedSession() {
  const session = createTestSession()
  const client = createTestClient()
  Object.assign(session.model, { state: 'connected', client })
  return { ...session, client }
}

test('a server that does not take the goodbye is not waited for', async () => {
  vi.useFakeTimers()
  const { service, client, model } = connectedSession()
  client.disconnect = vi.fn(() => new Promise<void>(() => {}))
  const disconnected = service.disconnect('good night')
  await vi.advanceTimersByTimeAsync(2_000)
  expect(await disconnected).toBe('disconnected')
  expect(client.disconnect).toHaveBeenCalledExactlyOnceWith('good night')
  expect(model.client).toBeNull()
  vi.useRealTimers()
})

test('a disconnect leaves the connect alone that began meanwhile', async () => {
  const { service, client, model, sent } = connectedSession()
  client.disconnect = async () => {
    model.connectGeneration += 1
    model.state = 'connecting'
  }
  expect(await service.disconnect()).toBe('connecting')
  expect(sent('connection.stateChanged')).toEqual([])
})
