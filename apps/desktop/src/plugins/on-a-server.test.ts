/*
 * Runs plugins in a PluginHost that is bridged to a session on a voice server, both set up afresh
 * for each test. What the plugins bring about is read from two arrays: `logged` collects what is
 * written to the console, `placed` the poses that reach a small replacement for spatial voice. One
 * test floods the connection with renames from two plugins at once. The other follows the chairs
 * that the round table plugin gives to clients who come, go and change.
 */
import { cpSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { ClientPose } from '@brondal/plugin-host/plugin-context.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { connectTestClient, newIdentity } from '@brondal/voice-server/testing/test-client.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestRegistry, type TestRegistry } from '../connections/testing.ts'
import type { VoiceEngine } from '../session/model/voice-engine.ts'
import type { Session } from '../session/session.ts'
import { allSaved } from '../settings/save-json.ts'
import type { SpatialVoiceForPlugins } from '../spatial-voice/spatial-voice.ts'
import { createVoiceService } from '../voice/service.ts'
import { openTestVoice } from '../voice/testing.ts'
import { createPluginHostBridge } from './bridge/bridge.ts'
import { flattenClients } from './bridge/connections.ts'
import { PluginHost } from './host.ts'

// Replaces the whole module, so the answer does not depend on the computer that runs the tests.
vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))

const ROUND_TABLE = join(
  import.meta.dirname,
  '../../../../packages/community-server/catalogue/plugin/round-table',
)

let folder: string
let host: PluginHost
let server: VoiceServer
let registry: TestRegistry
let ada: Session
let logged: string[]
/** Where somebody was put, such as "3 at 0,5". */
let placed: string[]

beforeEach(async () => {
  logged = []
  for (const level of ['info', 'warn', 'error'] as const)
    vi.spyOn(console, level).mockImplementation((...things) => void logged.push(things.join(' ')))
  folder = mkdtempSync(join(tmpdir(), 'plugins-'))
  server = await startVoiceServer()
  // The first one here is the administrator, who may do as much as they like.
  await connectTestClient(server.port, 'Host')
  // Ada enters after Host and so isn't the administrator, which leaves her plugins under the
  // ordinary limits.
  registry = openTestRegistry()
  const { voice } = await openTestVoice(registry)
  ada = registry.connections.trySession(await registry.enter(server))!
  placed = []
  const spatial: Partial<SpatialVoiceForPlugins> = {
    setPluginLocked() {},
    setEnabled() {},
    releasePluginLock: () => true,
    // Height is dropped. A z of -0.2 rounds to -0, which a template string writes as "0".
    setClientPose: (clientId, { x, z }: ClientPose) =>
      placed.push(`${clientId} at ${Math.round(x)},${Math.round(z)}`),
  }
  host = new PluginHost(join(folder, 'plugins'))
  host.setBridge(
    createPluginHostBridge({
      application: registry.application,
      voice: createVoiceService(voice),
      spatial: spatial as SpatialVoiceForPlugins,
    }),
  )
})
afterEach(async () => {
  // Plugins stop while their session and server still exist, and the folder they lie in goes after
  // them.
  for (const { id } of host.list()) await host.stopPlugin(id)
  await registry.close()
  await server.close()
  await allSaved()
  rmSync(folder, { recursive: true })
  vi.restoreAllMocks()
})

test('plugins that never stop asking get nobody banned, and read why they have to wait', async () => {
  // `allSettled` lets `activate` outlive refusals, and each of the 100 requests logs one line: its
  // error, or "renamed".
  const code = `
    export async function activate({ id, connection }) {
      const names = Array.from({ length: 100 }, (_, count) => id + count)
      const results = await Promise.allSettled(names.map((name) => connection.setOwnNickname(name)))
      for (const { reason } of results) console.log(reason?.message ?? 'renamed')
    }`
  for (const id of ['one', 'two']) {
    const source = join(folder, id)
    mkdirSync(source)
    const manifest = { id, name: id, version: '1', permissions: ['connection.nickname'], entry: 'main.js' }
    writeFileSync(join(source, 'manifest.json'), JSON.stringify(manifest))
    writeFileSync(join(source, 'main.js'), code)
    await host.install(source)
  }
  // The log is read right afterwards, so this counts on `enable` settling only when `activate` has
  // logged everything.
  await Promise.all(['one', 'two'].map((id) => host.enable(id)))
  const lines = logged.filter((line) => line.startsWith('[plugin:'))
  const refused = lines.filter((line) => line.includes('gerade um zu viel gebeten'))
  const renamed = lines.filter((line) => line.endsWith('renamed'))
  // Two plugins with 100 requests each: an outcome other than these two would make the sum fall
  // short.
  expect(refused.length + renamed.length).toBe(200)
  expect(renamed.length).toBeLessThan(20)
  await registry.ask('connection.setOwnNickname', { nickname: 'Ada again' })
  expect(ada.model.state).toBe('connected')
})

test('at the round table everybody has a chair of their own, whatever they are called', async () => {
  const identity = newIdentity()
  const bert = await connectTestClient(server.port, 'Bert', { identity })
  const cara = await connectTestClient(server.port, 'Cara')
  // Its own address may be taken on this computer.
  const source = join(folder, 'round-table')
  cpSync(ROUND_TABLE, source, { recursive: true })
  // Port 0 lets the system pick a free one. Only the first match is replaced, and only in the
  // copy.
  const code = readFileSync(join(source, 'main.js'), 'utf8').replace(':47823', ':0')
  writeFileSync(join(source, 'main.js'), code)
  await host.install(source)
  await host.enable('round-table')

  let talking = 0
  const isClientAudiblyTalking = (clientId: number) => clientId === talking
  ada.model.nativeVoice = { isClientAudiblyTalking } as Partial<VoiceEngine> as VoiceEngine
  // Makes one client talk and answers where they were put, "0,5" from "3 at 0,5". The space after
  // the id keeps client 1 from matching "12 at". Emptying `placed` at the end keeps the next call
  // from reading an old pose.
  async function placeOf({ id }: { id: number }) {
    await soon(() => expect(ada.model.clientMap.get(id)?.uid).toBeTruthy())
    talking = id
    ada.service.applyRemoteTalkingOn(id)
    const place = await soon(() => {
      const place = placed.findLast((place) => place.startsWith(`${id} `))
      expect(place).toBeTruthy()
      return place!.split(' at ')[1]
    })
    // Only whoever has fallen silent can begin to talk again.
    talking = 0
    await soon(() => expect(flattenClients(ada.model.tree).filter((client) => client.talking)).toEqual([]))
    placed = []
    return place
  }
  expect(await placeOf(bert)).toBe('0,5')
  expect(await placeOf(cara)).toBe('4,-4')
  await bert.ask('clientupdate', { client_away: '1', client_away_message: 'lunch' })
  await soon(() => expect(ada.model.clientMap.get(bert.id)?.awayMessage).toBe('lunch'))
  expect(await placeOf(bert)).toBe('0,5')

  await bert.leave()
  // The name alone doesn't bring the chair back; the earlier identity does, even under another
  // name.
  expect(await placeOf(await connectTestClient(server.port, 'Bert'))).toBe('-5,0')
  expect(await placeOf(await connectTestClient(server.port, 'Berta', { identity }))).toBe('0,5')
})
