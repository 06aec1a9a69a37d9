import { expect, test } from 'vitest'
import { createTestClient, createTestSession } from '../testing.ts'
import { resolveFileTransferHost } from './transfer-host.ts'

test.each([
  { named: '203.0.113.7', connected: 'voice.example', host: '203.0.113.7' },
  { named: '', connected: 'voice.example', host: 'voice.example' },
  { named: '0.0.0.0', connected: 'voice.example', host: 'voice.example' },
  { named: 'inner.example', connected: 'voice.example', host: 'voice.example' },
  // A stranger's server has no business in the user's own network.
  { named: '192.168.0.1', connected: '203.0.113.7', host: '203.0.113.7' },
  { named: '::ffff:127.0.0.1', connected: 'voice.example', host: 'voice.example' },
  { named: '::1', connected: 'voice.example', host: 'voice.example' },
  { named: '::192.168.1.1', connected: 'voice.example', host: 'voice.example' },
  { named: '64:ff9b::c0a8:101', connected: 'voice.example', host: 'voice.example' },
  { named: '2002:c0a8:101::1', connected: 'voice.example', host: 'voice.example' },
  { named: '192.168.0.1', connected: '192.168.0.5', host: '192.168.0.5' },
  { named: '127.0.0.2', connected: 'localhost', host: 'localhost' },
  { named: '', connected: undefined, host: '2001:db8::1' },
])('a server at $connected that names "$named" keeps its files at $host', ({ named, connected, host }) => {
  const session = createTestSession()
  const client = Object.assign(createTestClient(), { getResolvedHost: () => connected })
  Object.assign(session.model, { client, connectedAddress: '[2001:db8::1]:9987' })
  expect(resolveFileTransferHost(session, { host: named })).toBe(host)
})
