import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPostConnect } from './post-connect.ts'
import { createTestClient, createTestCore } from './testing.ts'

beforeEach(() => {
  vi.useFakeTimers()
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
})
afterEach(() => {
  expect(vi.getTimerCount()).toBe(0)
  vi.useRealTimers()
  vi.restoreAllMocks()
})

function newlyConnected({ announcesChannels = true } = {}) {
  const client = createTestClient({ channelId: 7n })
  const allowProtocolSounds = vi.fn()
  const core = createTestCore({
    allowProtocolSounds,
    async subscribeAllChannels() {
      client.lines.push('subscribe')
      if (announcesChannels) session.handleChannelSubscribed([{ cid: '7' }, { cid: '0' }])
    },
    emitConnected: async () => void client.lines.push('connected'),
    requestTreeRebuild() {},
    broadcastState() {},
    async resolveMissingClientChannels() {},
    async refreshServerVariables() {},
  })
  const session = createPostConnect(core)
  Object.assign(core.model, { client, state: 'connected' })
  return { ...session, client, model: core.model, allowProtocolSounds }
}

const commands = (lines: string[]) => lines.map((line) => line.split(' ')[0])

test('a new connection uses its key, sees who is there, and only then lets sounds out', async () => {
  const { client, model, allowProtocolSounds, ...session } = newlyConnected()
  const finalized = session.finalizeConnectedSession(client, ' key ')
  // People keep entering the view for a while.
  for (let entered = 0; entered < 4; entered++) {
    await vi.advanceTimersByTimeAsync(700)
    session.noteClientEnterRow()
  }
  await vi.advanceTimersByTimeAsync(799)
  expect(client.lines).toEqual(['tokenuse token=key', 'subscribe'])
  await vi.advanceTimersByTimeAsync(1)
  await finalized
  expect(commands(client.lines).slice(2)).toEqual(['clientupdate', 'connected'])
  expect(model.ownChannelId).toBe(7n)
  expect(allowProtocolSounds).toHaveBeenCalledExactlyOnceWith(true)
})

test('a server that announces no channel is asked once more', async () => {
  const { client, finalizeConnectedSession } = newlyConnected({ announcesChannels: false })
  const finalized = finalizeConnectedSession(client)
  await vi.advanceTimersByTimeAsync(1_600)
  await finalized
  expect(commands(client.lines)).toEqual(['subscribe', 'subscribe', 'clientupdate', 'connected'])
})

test('a connection that ends in the middle is not worked on any more', async () => {
  const { client, model, allowProtocolSounds, ...session } = newlyConnected()
  const finalized = session.finalizeConnectedSession(client)
  await vi.advanceTimersByTimeAsync(100)
  model.client = null
  session.reset?.()
  await finalized
  expect(client.lines).toEqual(['subscribe'])
  expect(allowProtocolSounds).not.toHaveBeenCalled()
})
