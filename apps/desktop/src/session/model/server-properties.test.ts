/*
 * Checks how properties told by the server are merged into `serverProperties` and the summary, how
 * the uptime runs on between readings, and which licence label results. Fake timers move the clock
 * by exact amounts, so the uptime texts can be compared literally.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { createAccessors } from '../accessors.ts'
import { buildServerInfo } from '../server-info.ts'
import { createTestCore } from '../testing.ts'
import { formatLicenseLabel, resolveLicenseId } from './license.ts'
import { createServerProperties } from './server-properties.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function openSession() {
  const core = createTestCore({ requestTreeRebuild: vi.fn() })
  Object.assign(core.service, createServerProperties(core), createAccessors(core))
  return core
}

test('what the server tells of itself reaches its summary', () => {
  const { service, model, sent } = openSession()
  service.applyServerPropertyPatch({ virtualserver_name: 'Harbour', virtualserver_uptime: '86400' }, false)
  // The summary is built by hand after the first patch. That patch had none to update, which is
  // why just one broadcast is expected further down.
  model.serverInfo = buildServerInfo(model, service.serverOnlineSince(), undefined)
  // 3,723,900 ms are 1 hour, 2 minutes and 3.9 seconds. On top of the 86,400 seconds told, that
  // reads one day, 1 hour, 2 minutes and 3 seconds, with the fraction dropped.
  vi.advanceTimersByTime(3_723_900)
  const edit = {
    virtualserver_maxclients: '32',
    virtualserver_hostbanner_url: 'https://harbour.example/',
    virtualserver_hostbanner_gfx_interval: '60',
    virtualserver_hostbanner_mode: '7',
  }
  // The three fields about who made the edit are passed along but must not end up among the
  // properties. The banner mode 7 comes out as 2 in the summary.
  service.applyServerPropertyPatch({ ...edit, invokerid: '5', invokername: 'Ada', reasonid: '10' }, true)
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
  expect(service.requestTreeRebuild).not.toHaveBeenCalled()
  // The clock now stands at 3,724.9 seconds, so the accessor gives 4 seconds without a new reading
  // from the server.
  vi.advanceTimersByTime(1_000)
  expect(service.getServerInfo()).toMatchObject({ onlineSince: '1 Tag 1 Stunden 2 Minuten 4 Sekunden' })

  // An empty name leaves the old one in the summary, and -1 is read as an unsigned 32-bit number,
  // 4294967295. The icon patch asks for a tree rebuild but, with false as its second argument,
  // sends no broadcast.
  service.applyServerPropertyPatch({ virtualserver_name: '', virtualserver_icon_id: '-1' }, false)
  expect(model.serverInfo).toMatchObject({ name: 'Harbour', iconId: 4294967295 })
  expect(service.requestTreeRebuild).toHaveBeenCalledOnce()
  expect(sent('connection.serverInfoChanged')).toHaveLength(1)
})

test('an edit does not bring back how many people there were', () => {
  const { service, model } = openSession()
  service.applyServerPropertyPatch({ virtualserver_clientsonline: '3' }, false)
  model.serverInfo = buildServerInfo(model, '', undefined)
  expect(model.serverInfo).toMatchObject({ currentClients: 3 })
  // Stands for a newer count from elsewhere. A patch without a count must leave the 5 and not
  // return to the 3 told earlier; one that brings a count, as below with 6, replaces it.
  model.serverInfo = { ...model.serverInfo, currentClients: 5 }
  service.applyServerPropertyPatch({ virtualserver_maxclients: '32' }, false)
  expect(model.serverInfo).toMatchObject({ currentClients: 5, maxClients: 32 })
  service.applyServerPropertyPatch({ virtualserver_clientsonline: '6' }, false)
  expect(model.serverInfo).toMatchObject({ currentClients: 6 })
})

test('an uptime that cannot be read leaves the last one running', () => {
  const { service } = openSession()
  expect([service.currentServerUptimeSeconds(), service.serverOnlineSince()]).toEqual([0, 'Unbekannt'])
  service.noteServerUptime('3600')
  vi.advanceTimersByTime(2_500)
  // None of these may reset or restart the clock: 3,600 seconds plus the 2.5 that have passed
  // still give 3602.
  for (const raw of [undefined, '', '-5', 'long']) service.noteServerUptime(raw)
  expect(service.currentServerUptimeSeconds()).toBe(3602)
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
  // The 2 is what counts when the properties name no licence, as in the row with empty properties.
  // An empty `license` gives way to `lt`, and without a recognised version the licence does not
  // matter.
  expect(formatLicenseLabel(resolveLicenseId(properties, 2), version)).toBe(label)
})
