import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { buildServerInfo } from '../joining/server-info.ts'
import { createTestSession } from '../testing.ts'
import { formatLicenseLabel, resolveLicenseId } from './license.ts'
import { getServerInfo, serverOnlineSince } from './server-properties.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A server that has let us in, and told this of itself. */
function openServer(properties: NotifyRow) {
  const session = createTestSession()
  const { model, hear } = session
  hear('initserver', properties)
  hear('channellistfinished')
  model.serverInfo = buildServerInfo(model, serverOnlineSince(session), undefined)
  return session
}

test('what the server tells of itself reaches its summary', () => {
  const session = openServer({ virtualserver_name: 'Harbour', virtualserver_uptime: '86400' })
  const { model, hear, sent } = session
  vi.advanceTimersByTime(3_723_900)
  const edit = {
    virtualserver_maxclients: '32',
    virtualserver_hostbanner_url: 'https://harbour.example/',
    virtualserver_hostbanner_gfx_interval: '60',
    virtualserver_hostbanner_mode: '7',
  }
  hear('notifyserveredited', { ...edit, invokerid: '5', invokername: 'Ada', reasonid: '10' })
  expect(model.serverProperties).toEqual({
    virtualserver_name: 'Harbour',
    virtualserver_uptime: '86400',
    ...edit,
  })
  expect(sent('connection.serverInfoChanged')).toMatchObject([
    {
      name: 'Harbour',
      maxClients: 32,
      bannerLinkUrl: 'https://harbour.example/',
      bannerInterval: 60,
      bannerMode: 2,
      onlineSince: '1 Tag 1 Stunden 2 Minuten 3 Sekunden',
    },
  ])
  // Nothing of that stands in the tree.
  expect(vi.getTimerCount()).toBe(0)
  vi.advanceTimersByTime(1_000)
  expect(getServerInfo(session)).toMatchObject({ onlineSince: '1 Tag 1 Stunden 2 Minuten 4 Sekunden' })

  hear('notifyserverupdated', { virtualserver_name: '', virtualserver_icon_id: '-1' })
  expect(model.serverInfo).toMatchObject({ name: 'Harbour', iconId: 4294967295 })
  expect(vi.getTimerCount()).toBe(1)
})

test('an edit does not bring back how many people there were', () => {
  const { model, hear } = openServer({ virtualserver_clientsonline: '3' })
  expect(model.serverInfo).toMatchObject({ currentClients: 3 })
  model.serverInfo = { ...model.serverInfo!, currentClients: 5 }
  hear('notifyserveredited', { virtualserver_maxclients: '32' })
  expect(model.serverInfo).toMatchObject({ currentClients: 5, maxClients: 32 })
  hear('notifyserverupdated', { virtualserver_clientsonline: '6' })
  expect(model.serverInfo).toMatchObject({ currentClients: 6 })
})

test('an uptime that cannot be read leaves the last one running', () => {
  const session = openServer({})
  expect(serverOnlineSince(session)).toBe('Unbekannt')
  session.hear('notifyserverupdated', { virtualserver_uptime: '3600' })
  vi.advanceTimersByTime(2_500)
  for (const virtualserver_uptime of ['', '-5', 'long'])
    session.hear('notifyserverupdated', { virtualserver_uptime })
  expect(serverOnlineSince(session)).toBe('0 Tage 1 Stunden 0 Minuten 2 Sekunden')
})

test.each<{ version?: string; properties: NotifyRow; label: string }>([
  {
    version: '3.1.0 [Build: 5]',
    properties: { license: '3' },
    label: 'ABHP · Authorized Brondal Host Provider',
  },
  { version: '3.1.0', properties: { license: '', lt: '1' }, label: 'NPG · Non-Profit Gamer' },
  { version: '3.1.0', properties: {}, label: 'CGL · Community Gamer License' },
  { version: '3.1.0', properties: { license: '9' }, label: 'Keine Lizenz' },
  { version: 'RizAreze 3.1.0', properties: { license: '3' }, label: 'Kein Brondal-Server' },
  { properties: { license: '3' }, label: 'Kein Brondal-Server' },
])('a server of version $version with $properties shows "$label"', ({ version, properties, label }) => {
  expect(formatLicenseLabel(resolveLicenseId(properties, 2), version)).toBe(label)
})
