import os from 'node:os'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { StoredIdentity } from '../protocol/identity/ts-identity.ts'
import { createAccessors } from './accessors.ts'
import { createReconnect } from './reconnect.ts'
import { createTestClient, createTestCore } from './testing.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A session that just lost its server. Every attempt to come back ends as `attempt` says. */
function lostSession(attempt: () => Error | undefined = () => new Error('refused')) {
  const log: string[] = []
  const connect = vi.fn(async () => {
    core.model.connectGeneration += 1
    await null
    const error = attempt()
    if (error) throw error
    core.service.endReconnectSeries()
    return 'connected' as const
  })
  const core = createTestCore({
    connect,
    isConnectInFlight: () => false,
    clearRemoteState() {},
    logSystem: (text) => log.push(text),
    pushEvent: (text) => log.push(text),
    broadcastDisconnectNotice: ({ title }) => log.push(title),
  })
  Object.assign(core.service, createAccessors(core), createReconnect(core))
  core.model.lastConnectParams = {
    request: { address: 'voice', nickname: 'Ada', channelPassword: 'typed' },
    identity: {} as StoredIdentity,
    channelPassword: { channelId: 12n, password: 'secret' },
  }
  return { ...core, log, connect }
}

const secondsOf = (log: string[]) => log.map((line) => Number(/\d+/.exec(line)?.[0]))

test('a server that stays away is tried twelve times, at growing distances', async () => {
  const { service, model, log, connect } = lostSession()
  model.away = true
  service.beginReconnect(null)
  await vi.advanceTimersByTimeAsync(4_999)
  expect(connect).not.toHaveBeenCalled()
  await vi.runAllTimersAsync()
  expect(connect).toHaveBeenCalledTimes(12)
  expect(secondsOf(log.slice(0, 12))).toEqual([5, 8, 12, 17, 26, 30, 30, 30, 30, 30, 30, 30])
  expect(log.slice(12)).toEqual([
    expect.stringMatching(/^Automatische Wiederverbindung abgebrochen/),
    'Wiederverbindung fehlgeschlagen',
  ])
  expect(model).toMatchObject({ state: 'disconnected', lastConnectParams: null, away: false })
})

test.each([
  { when: 'the own channel had a password', channelId: 12n, channelPassword: 'secret' },
  { when: 'the password was for another channel', channelId: 7n, channelPassword: undefined },
])('it comes back into the channel that it was in, when $when', async ({ channelId, channelPassword }) => {
  const { service, connect } = lostSession(() => undefined)
  service.beginReconnect(channelId)
  await vi.runAllTimersAsync()
  const request = { address: 'voice', nickname: 'Ada', defaultChannel: `/${channelId}`, channelPassword }
  expect(connect).toHaveBeenCalledExactlyOnceWith(
    request,
    {},
    undefined,
    expect.objectContaining({ reconnecting: true }),
  )
})

test('a server with a new password is not asked again and again', async () => {
  const { service, model, log, connect } = lostSession(() => Object.assign(new Error('wrong'), { id: 1028 }))
  service.beginReconnect(null)
  await vi.runAllTimersAsync()
  expect(connect).toHaveBeenCalledOnce()
  expect(log.slice(1)).toEqual(['wrong', 'Wiederverbindung fehlgeschlagen'])
  expect(model.state).toBe('disconnected')
})

test('a flood ban gets its time, and a success starts the count anew', async () => {
  const outcomes = [new Error('flood ban, ban expires in 10 seconds'), undefined]
  const { service, log } = lostSession(() => outcomes.shift())
  service.beginReconnect(null)
  await vi.runAllTimersAsync()
  service.beginReconnect(null)
  expect(secondsOf(log)).toEqual([5, 15, 5])
  service.stopAutoReconnect()
  expect(vi.getTimerCount()).toBe(0)
})

test('a line that has changed is tried at once, and so is each new network', async () => {
  const addresses = vi.spyOn(os, 'networkInterfaces')
  const stayAt = (address: string) =>
    addresses.mockReturnValue({ eth0: [{ address, internal: false } as os.NetworkInterfaceInfo] })
  stayAt('10.0.0.2')
  const { service, connect } = lostSession()
  service.beginReconnect(null, { atOnce: true })
  await vi.advanceTimersByTimeAsync(5_000)
  expect(connect).toHaveBeenCalledTimes(1)
  stayAt('10.0.0.3')
  await vi.advanceTimersByTimeAsync(500)
  expect(connect).toHaveBeenCalledTimes(2)
  service.stopAutoReconnect()
  expect(vi.getTimerCount()).toBe(0)
  addresses.mockRestore()
})

test('an attempt that somebody else took over plans no other one', async () => {
  const { service, model, log } = lostSession(() => {
    model.connectGeneration += 1
    service.endReconnectSeries()
    return new Error('Verbindung getrennt')
  })
  service.beginReconnect(null)
  await vi.runAllTimersAsync()
  expect(secondsOf(log)).toEqual([5])
})

test.each([
  { when: 'waiting for its next attempt', state: 'reconnecting', alive: true, attempts: 1, dropped: false },
  { when: 'connected', state: 'connected', alive: true, attempts: 0, dropped: false },
  {
    when: 'connected to a server that is gone',
    state: 'connected',
    alive: false,
    attempts: 0,
    dropped: true,
  },
] as const)(
  'the computer wakes up while the session is $when',
  async ({ state, alive, attempts, dropped }) => {
    const { service, model, connect } = lostSession(() => undefined)
    const client = createTestClient({ answer: () => (alive ? [] : new Error('Command timeout: whoami')) })
    client.giveUp = vi.fn()
    Object.assign(model, { state, client })
    await service.handleSystemResume()
    expect(connect).toHaveBeenCalledTimes(attempts)
    const reason = expect.objectContaining({
      message: 'Verbindung nach Ruhezustand nicht erreichbar — Reconnect…',
    })
    expect(vi.mocked(client.giveUp).mock.calls).toEqual(dropped ? [[reason]] : [])
  },
)
