import os from 'node:os'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { StoredIdentity } from '../../protocol/identity/ts-identity.ts'
import { createTestClient, createTestSession } from '../testing.ts'
import { beginReconnect, endReconnectSeries, handleSystemResume, stopAutoReconnect } from './reconnect.ts'

beforeEach(() => {
  vi.useFakeTimers()
  stayAt('10.0.0.2')
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** The computer is in a network with this address, or in none. */
const stayAt = (address?: string) =>
  vi
    .spyOn(os, 'networkInterfaces')
    .mockReturnValue(address ? { eth0: [{ address, internal: false } as os.NetworkInterfaceInfo] } : {})

/** A session that just lost its server. Every attempt to come back ends as `attempt` says. */
function lostSession(attempt: () => Error | undefined = () => new Error('refused')) {
  const log: string[] = []
  const session = createTestSession([{ lineLogged: (_, { text }) => log.push(text) }])
  const { model, service, sent } = session
  const connect = vi.fn(async () => {
    model.connectGeneration += 1
    await null
    const error = attempt()
    if (error) throw error
    endReconnectSeries(session)
    return 'connected' as const
  })
  service.connect = connect
  model.lastConnectParams = {
    request: { address: 'voice', nickname: 'Ada', channelPassword: 'typed' },
    identity: {} as StoredIdentity,
    channelPasswords: new Map([[12n, 'secret']]),
  }
  const noticed = () => sent('connection.disconnected').map(({ title }) => title)
  return { session, model, connect, log, noticed }
}

const secondsOf = (log: string[]) => log.map((line) => Number(/\d+/.exec(line)?.[0]))

test('a server that stays away is tried twelve times, at growing distances', async () => {
  const { session, model, log, noticed, connect } = lostSession()
  model.away = true
  beginReconnect(session, null)
  await vi.advanceTimersByTimeAsync(4_999)
  expect(connect).not.toHaveBeenCalled()
  await vi.runAllTimersAsync()
  expect(connect).toHaveBeenCalledTimes(12)
  expect(secondsOf(log.slice(0, 12))).toEqual([5, 8, 12, 17, 26, 30, 30, 30, 30, 30, 30, 30])
  expect(log.slice(12)).toEqual([expect.stringMatching(/^Automatische Wiederverbindung abgebrochen/)])
  expect(noticed()).toEqual(['Wiederverbindung fehlgeschlagen'])
  expect(model).toMatchObject({ state: 'disconnected', lastConnectParams: null, away: false })
})

test.each([
  { when: 'the own channel had a password', channelId: 12n, channelPassword: 'secret' },
  { when: 'the password was for another channel', channelId: 7n, channelPassword: undefined },
])('it comes back into the channel that it was in, when $when', async ({ channelId, channelPassword }) => {
  const { session, connect } = lostSession(() => undefined)
  beginReconnect(session, channelId)
  await vi.runAllTimersAsync()
  const request = { address: 'voice', nickname: 'Ada', defaultChannel: `/${channelId}`, channelPassword }
  expect(connect).toHaveBeenCalledExactlyOnceWith(
    request,
    {},
    undefined,
    expect.objectContaining({ reconnecting: true }),
  )
})

test('whoever is lost again on the way into their channel does not come back to where they were let in', async () => {
  const { session, model, connect } = lostSession(() => undefined)
  const { request } = model.lastConnectParams!
  model.isUnsettled = true
  beginReconnect(session, 7n)
  await vi.runAllTimersAsync()
  expect(connect).toHaveBeenCalledExactlyOnceWith(request, {}, undefined, expect.anything())
})

test('a server with a new password is not asked again and again', async () => {
  const refusal = Object.assign(new Error('wrong'), { id: 1028 })
  const { session, model, log, noticed, connect } = lostSession(() => refusal)
  beginReconnect(session, null)
  await vi.runAllTimersAsync()
  expect(connect).toHaveBeenCalledOnce()
  expect(log.slice(1)).toEqual(['wrong'])
  expect(noticed()).toEqual(['Wiederverbindung fehlgeschlagen'])
  expect(model.state).toBe('disconnected')
})

test('a flood ban gets its time, and a success starts the count anew', async () => {
  const outcomes = [new Error('flood ban, ban expires in 10 seconds'), undefined]
  const { session, log } = lostSession(() => outcomes.shift())
  beginReconnect(session, null)
  await vi.runAllTimersAsync()
  beginReconnect(session, null)
  expect(secondsOf(log)).toEqual([5, 15, 5])
  stopAutoReconnect(session)
  expect(vi.getTimerCount()).toBe(0)
})

test('a ban that lasts longer than any timer is waited for', async () => {
  const { session, connect, log } = lostSession(() => new Error('flood ban, ban expires in 3000000 seconds'))
  beginReconnect(session, null)
  await vi.advanceTimersByTimeAsync(24 * 3_600_000)
  expect(connect).toHaveBeenCalledOnce()
  expect(log.at(-1)).toBe('Verbinde erneut… in 35 Tagen')
  stopAutoReconnect(session)
})

test('a line that has changed is tried at once, and so is each new network', async () => {
  const { session, connect } = lostSession()
  beginReconnect(session, null, { atOnce: true })
  await vi.advanceTimersByTimeAsync(5_000)
  expect(connect).toHaveBeenCalledTimes(1)
  stayAt('10.0.0.3')
  await vi.advanceTimersByTimeAsync(500)
  expect(connect).toHaveBeenCalledTimes(2)
  stopAutoReconnect(session)
  expect(vi.getTimerCount()).toBe(0)
})

test('whoever has long been without any network is back with the next one, or tries it as often as ever', async () => {
  const { session, model, connect, noticed } = lostSession()
  stayAt()
  beginReconnect(session, null)
  await vi.advanceTimersByTimeAsync(3_600_000)
  expect([model.state, noticed()]).toEqual(['reconnecting', []])
  connect.mockClear()
  stayAt('10.0.0.2')
  await vi.advanceTimersByTimeAsync(500)
  expect(connect).toHaveBeenCalledOnce()
  await vi.advanceTimersByTimeAsync(3_600_000)
  expect(connect).toHaveBeenCalledTimes(13)
  expect([model.state, noticed()]).toEqual(['disconnected', ['Wiederverbindung fehlgeschlagen']])
})

test('an attempt that somebody else took over plans no other one', async () => {
  const { session, model, log } = lostSession(() => {
    model.connectGeneration += 1
    endReconnectSeries(session)
    return new Error('Verbindung getrennt')
  })
  beginReconnect(session, null)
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
    const { session, model, connect } = lostSession(() => undefined)
    const client = createTestClient({ answer: () => (alive ? [] : new Error('Command timeout: whoami')) })
    client.giveUp = vi.fn()
    Object.assign(model, { state, client })
    await handleSystemResume(session)
    expect(connect).toHaveBeenCalledTimes(attempts)
    const reason = expect.objectContaining({
      message: 'Verbindung nach Ruhezustand nicht erreichbar — Reconnect…',
    })
    expect(vi.mocked(client.giveUp).mock.calls).toEqual(dropped ? [[reason]] : [])
  },
)
