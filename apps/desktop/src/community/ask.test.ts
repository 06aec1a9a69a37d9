import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { askCommunity } from './ask.ts'

test('a service that has hung up since the last question is reached all the same', async () => {
  const used = new WeakSet()
  const service = createServer(({ socket }, response) => {
    // As whoever was asked before a sleep.
    if (used.has(socket)) socket.destroy()
    used.add(socket)
    response.end('{}')
  })
  onTestFinished(() => void service.close())
  await once(service.listen(0, '127.0.0.1'), 'listening')
  const base = `http://127.0.0.1:${(service.address() as AddressInfo).port}`
  const ask = () => askCommunity('/', { base, method: 'POST', body: '{}', withinMs: 10_000 })
  await ask()
  // A connection is kept a moment after its answer.
  await nextTurn()
  expect(await ask()).toMatchObject({ status: 200 })
})

test.each([
  { code: 'ECONNREFUSED', says: 'Internetverbindung' },
  { code: 'CERT_HAS_EXPIRED', says: 'Datum und Uhrzeit' },
  { code: 'CERT_NOT_YET_VALID', says: 'Datum und Uhrzeit' },
])('people read what they can do about $code', async ({ code, says }) => {
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('fetch failed', { cause: { code } }))
  onTestFinished(() => void vi.restoreAllMocks())
  await expect(askCommunity('/', { base: 'https://voice.example', withinMs: 1000 })).rejects.toThrow(says)
})

test.runIf(process.platform === 'linux')('a password goes to no port of another user', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const fetch = vi.spyOn(globalThis, 'fetch')
  onTestFinished(() => void vi.restoreAllMocks())
  const question = { base: 'http://localhost:1', isSecret: true, withinMs: 1000 }
  await expect(askCommunity('/', question)).rejects.toThrow('localhost:1')
  expect(fetch).not.toHaveBeenCalled()
})
