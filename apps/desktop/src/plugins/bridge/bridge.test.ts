import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { connectTestClient, newIdentity } from '@brondal/voice-server/testing/test-client.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestRegistry, type TestRegistry } from '../../connections/testing.ts'
import type { VoiceEngine } from '../../session/model/voice-engine.ts'
import type { SpatialVoiceForPlugins } from '../../spatial-voice/spatial-voice.ts'
import { createVoiceService } from '../../voice/service.ts'
import { openTestVoice } from '../../voice/testing.ts'
import { createPluginHostBridge } from './bridge.ts'
import type { BridgeOperations } from './contract.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))

let servers: VoiceServer[]
let registry: TestRegistry
let bridge: BridgeOperations
/** What was asked of the places, such as "setClientPose 1 3". */
let placed: string[]

// Ada is on both servers, and Bert on the first one has the same number as Cara on the second one.
beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  servers = await Promise.all(['One', 'Two'].map((name) => startVoiceServer({ name })))
  for (const [index, name] of ['Bert', 'Cara'].entries())
    await connectTestClient(servers[index]!.port, name, { identity: newIdentity() })
  registry = openTestRegistry()
  placed = []
  const get =
    (_: object, name: string) =>
    (...values: unknown[]) =>
      placed.push([name, ...values.map((value) => Object(value).x ?? value)].join(' '))
  const { voice } = await openTestVoice(registry)
  bridge = createPluginHostBridge({
    application: registry.application,
    voice: createVoiceService(voice),
    spatial: new Proxy({}, { get }) as SpatialVoiceForPlugins,
  })
})
afterEach(async () => {
  await registry.close()
  await Promise.all(servers.map((server) => server.close()))
  vi.restoreAllMocks()
})

test('plugins find tabs by what people call them, and people by their names', async () => {
  expect(await bridge.getConnectionState()).toEqual({ connected: false, address: '' })
  await expect(bridge.moveSelfToChannel('ch-2')).rejects.toThrow('Nicht mit einem Server verbunden')
  const one = await registry.enter(servers[0]!)
  const two = await registry.enter(servers[1]!, { newTab: true })
  await soon(async () =>
    expect(await bridge.findClientByName('bER', 'One')).toMatchObject({ nickname: 'Bert' }),
  )
  expect(await bridge.findClientByName('Bert')).toBeUndefined()

  expect(await bridge.getConnectionState('One')).toMatchObject({ nickname: 'Ada', connectionId: one })
  await expect(bridge.moveSelfToChannel('ch-999', '', 'One')).rejects.toThrow('gibt es nicht mehr')
  await expect(bridge.setOwnNickname('x'.repeat(31), 'One')).rejects.toThrow('1 to 30')
  await bridge.setOwnNickname('Ada L.', 'One')
  await soon(async () => expect(await bridge.getConnectionState(one)).toMatchObject({ nickname: 'Ada L.' }))

  await servers[1]!.close()
  await soon(async () =>
    expect(await bridge.listConnections()).toMatchObject([
      { label: 'One', connected: true, active: false },
      { label: 'Two', address: `127.0.0.1:${servers[1]!.port}`, connected: false, active: true },
    ]),
  )
  expect(two).toBe(registry.connections.getActiveConnectionId())
})

test('nobody falls silent who has never talked', async () => {
  const one = await registry.enter(servers[0]!)
  const two = await registry.enter(servers[1]!, { newTab: true })
  await registry.connections.setActive({ connectionId: one })
  const { clientId } = await soon(async () => {
    const found = await bridge.findClientByName('Bert')
    expect(found).toBeDefined()
    return found!
  })
  const heard: string[] = []
  const leave = bridge.onTalkState(({ name, talking }) => heard.push(`${name} ${talking}`))
  const { model, service } = registry.connections.trySession(one)!
  model.nativeVoice = { isClientAudiblyTalking: () => true } as Partial<VoiceEngine> as VoiceEngine
  service.applyRemoteTalkingOn(clientId)
  await soon(() => expect(heard).toEqual(['Bert true']))
  await registry.connections.setActive({ connectionId: two })
  await soon(async () => expect(await bridge.findClientByName('Cara')).toMatchObject({ clientId }))
  expect(heard).toEqual(['Bert true'])
  leave()
})

test('a place waits until its tab is heard, and goes with its plugin', async () => {
  const one = await registry.enter(servers[0]!)
  await registry.enter(servers[1]!, { newTab: true })
  const { clientId } = await soon(async () => {
    const found = await bridge.findClientByName('Bert', one)
    expect(found).toBeDefined()
    return found!
  })
  for (const [owner, x] of [
    ['table', 3],
    ['game', 4],
  ] as const) {
    await bridge.setClientPose(clientId, { x, z: 0 }, one, owner)
    expect(placed).toEqual([])
    if (owner === 'table') bridge.pluginStopped('table', 'crashed')
    expect(placed.splice(0)).toEqual(owner === 'table' ? ['releasePluginLock table crashed'] : [])
  }
  await registry.connections.setActive({ connectionId: one })
  registry.connections.setActiveInputMuted(false)
  await soon(() =>
    expect(placed).toEqual(['setPluginLocked true game', 'setEnabled true', `setClientPose ${clientId} 4`]),
  )
})
