import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, expect, test, vi } from 'vitest'
import { lookupNamedServer } from './named-server.ts'

afterEach(() => vi.unstubAllEnvs())

test('a bare name goes to the lookup service of the settings, and nowhere without one', async () => {
  const service = createServer(({ url }, reply) => {
    if (url === '/lookup?name=A%26B+%231') reply.end(' 10.0.0.7:4000 \nmore')
    else reply.writeHead(404).end('no such name')
  })
  service.listen(0, '127.0.0.1')
  await once(service, 'listening')
  vi.stubEnv('BRONDAL_NAMED_SERVER_URL', `http://127.0.0.1:${(service.address() as AddressInfo).port}`)
  expect(await lookupNamedServer('A&B #1')).toBe('10.0.0.7:4000')
  expect(await lookupNamedServer('nobody')).toBeUndefined()

  service.closeAllConnections()
  service.close()
  expect(await lookupNamedServer('A&B #1')).toBeUndefined()
  vi.stubEnv('BRONDAL_NAMED_SERVER_URL', undefined)
  expect(await lookupNamedServer('A&B #1')).toBeUndefined()
})
