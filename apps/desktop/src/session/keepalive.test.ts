import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createKeepalive } from './keepalive.ts'
import { createTestClient, createTestCore } from './testing.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function keepAlive() {
  const core = createTestCore()
  const client = createTestClient()
  Object.assign(core.model, { client, state: 'connected' })
  const keepalive = createKeepalive(core)
  keepalive.startConnectionKeepalive()
  const commands = () => client.lines.splice(0).map((line) => line.split(' ')[0])
  return { ...keepalive, client, commands }
}

test('the server hears of us every five seconds', async () => {
  const { client, commands, reset } = keepAlive()
  await vi.advanceTimersByTimeAsync(5_000)
  expect(client.lines[0]?.split(' ')).toHaveLength(31)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(commands()).toEqual(['setconnectioninfo', 'setconnectioninfo', 'setconnectioninfo', 'whoami'])
  reset?.()
  expect(vi.getTimerCount()).toBe(0)
})

test('a server that does not know the figures gets them only when it asks', async () => {
  const { client, commands, replyConnectionInfoRequest, reset } = keepAlive()
  const send = client.sendCommandNoWait
  client.sendCommandNoWait = async (line) => {
    await send(line)
    if (line.startsWith('setconnectioninfo')) throw Object.assign(new Error('unknown'), { id: 256 })
  }
  await vi.advanceTimersByTimeAsync(15_000)
  expect(commands()).toEqual(['setconnectioninfo', 'whoami'])
  await replyConnectionInfoRequest()
  expect(commands()).toEqual(['setconnectioninfo'])
  reset?.()
})
