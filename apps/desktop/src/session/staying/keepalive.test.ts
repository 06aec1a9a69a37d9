import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createTestClient, createTestSession } from '../testing.ts'
import { startConnectionKeepalive } from './keepalive.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function keepAlive() {
  const session = createTestSession()
  const client = createTestClient()
  Object.assign(session.model, { client, state: 'connected' })
  startConnectionKeepalive(session)
  const commands = () => client.lines.splice(0).map((line) => line.split(' ')[0])
  return { ...session, client, commands }
}

test('the server hears of us every five seconds, until the connection ends', async () => {
  const { client, commands, model } = keepAlive()
  await vi.advanceTimersByTimeAsync(5_000)
  expect(client.lines[0]?.split(' ')).toHaveLength(31)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(commands()).toEqual(['setconnectioninfo', 'setconnectioninfo', 'setconnectioninfo', 'whoami'])
  model.connection.abort()
  expect(vi.getTimerCount()).toBe(0)
})

test('a server that does not know the figures gets them only when it asks', async () => {
  const { client, commands, hear } = keepAlive()
  const send = client.sendCommandNoWait
  client.sendCommandNoWait = async (line) => {
    await send(line)
    if (line.startsWith('setconnectioninfo')) throw Object.assign(new Error('unknown'), { id: 256 })
  }
  await vi.advanceTimersByTimeAsync(15_000)
  expect(commands()).toEqual(['setconnectioninfo', 'whoami'])
  hear('notifyconnectioninforequest')
  expect(commands()).toEqual(['setconnectioninfo'])
})
