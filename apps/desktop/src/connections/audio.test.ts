import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { allSaved } from '../settings/save-json.ts'
import { openTestRegistry, type TestRegistry } from './testing.ts'

let servers: VoiceServer[] = []
let registry: TestRegistry
let connections: TestRegistry['connections']
let first: string
let second: string

beforeEach(() => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
})

afterEach(async () => {
  await registry.close()
  await Promise.all(servers.splice(0).map((server) => server.close()))
  vi.restoreAllMocks()
})

async function openTwoTabs() {
  servers = await Promise.all([startVoiceServer(), startVoiceServer()])
  registry = openTestRegistry()
  connections = registry.connections
  first = await registry.enter(servers[0]!)
  second = await registry.enter(servers[1]!, { newTab: true })
}

/** How the tab's server shows us. */
function ownFlags(connectionId: string): string[] {
  const { model, service } = connections.trySession(connectionId)!
  const ownId = `u-${service.ownClientId()}`
  const find = (nodes: TreeNode[]): TreeNode | undefined =>
    nodes.find(({ id }) => id === ownId) ?? nodes.map(({ children = [] }) => find(children)).find(Boolean)
  return find(model.tree)!
    .flags!.filter((flag) => /away|muted/.test(flag))
    .sort()
}
const muted = () => {
  const { inputMuted, outputMuted } = connections.getActiveAudioState()
  return { inputMuted, outputMuted }
}

test('people speak in one tab at a time', async () => {
  await openTwoTabs()
  expect([connections.getTransmitConnectionId(), ownFlags(first)]).toEqual([second, ['input-muted']])

  await connections.setActive({ connectionId: first })
  expect([muted().inputMuted, connections.isMicActiveElsewhere()]).toEqual([true, true])
  connections.setActiveInputMuted(false)
  expect([connections.getTransmitConnectionId(), ownFlags(second)]).toEqual([first, ['input-muted']])

  connections.setActiveOutputMuted(true)
  expect([connections.getTransmitConnectionId(), connections.getVoiceBindConnectionId()]).toEqual([
    null,
    first,
  ])
})

test('whoever closes the server on which they speak reads where they are heard now', async () => {
  await openTwoTabs()
  const notices = () => registry.sent('voice.warned').length
  await connections.setActive({ connectionId: first })
  await connections.disconnect({ connectionId: second })
  expect([connections.getTransmitConnectionId(), notices()]).toEqual([first, 1])

  const [, third] = servers
  const silent = await registry.enter(third!, { newTab: true })
  connections.setActiveInputMuted(true)
  await connections.disconnect({ connectionId: silent })
  expect([connections.getTransmitConnectionId(), notices()]).toEqual([null, 1])
})

test('a muted microphone stays so on the next server, and after a new start', async () => {
  await openTwoTabs()
  connections.setActiveInputMuted(true)
  const third = await startVoiceServer()
  servers.push(third)
  await registry.enter(third, { newTab: true })
  expect([connections.getTransmitConnectionId(), muted().inputMuted]).toEqual([null, true])
  await connections.disconnect()
  expect([first, second].map(ownFlags)).toEqual([['input-muted'], ['input-muted']])

  await allSaved()
  const restarted = openTestRegistry(registry.settingsFolder)
  expect(restarted.connections.getActiveAudioState().inputMuted).toBe(true)
})

test('people speak on where they did when new tabs find no server', async () => {
  await openTwoTabs()
  const nowhere = ['127.0.0.1:1', '127.0.0.1:2'].map((address) =>
    connections.connect({ address, nickname: 'Ada', newTab: true }),
  )
  expect(connections.getTransmitConnectionId()).toBe(null)
  await Promise.allSettled(nowhere)
  expect([connections.getTransmitConnectionId(), ownFlags(first)]).toEqual([second, ['input-muted']])
})

test('whoever is away is silent in that tab, and finds it as it was', async () => {
  await openTwoTabs()
  const preferences = async () => {
    await allSaved()
    return readFileSync(join(registry.settingsFolder, 'audio-prefs.json'), 'utf8')
  }
  connections.setActiveInputMuted(true)
  const before = [muted(), await preferences()]

  await connections.setAway({ away: true, message: 'Lunch' })
  connections.setActiveInputMuted(false)
  expect(muted()).toEqual({ inputMuted: true, outputMuted: true })
  expect(ownFlags(second)).toEqual(['away', 'input-muted', 'output-muted'])
  expect(ownFlags(first)).toEqual(['input-muted'])
  expect(connections.listConnections().connections).toMatchObject([
    { away: false },
    { away: true, awayMessage: 'Lunch' },
  ])

  // The next server learns it too.
  const third = await startVoiceServer()
  servers.push(third)
  await registry.enter(third)
  expect(ownFlags(second)).toEqual(['away', 'input-muted', 'output-muted'])
  const emitSound = vi.spyOn(connections.trySession(second)!.service, 'emitSound')
  await connections.setAway({ away: false, all: true })
  expect([muted(), await preferences()]).toEqual(before)
  expect(emitSound.mock.calls).toEqual([['away_deactivated']])
})

test('nobody is heard while a server takes its time to learn that they are away', async () => {
  await openTwoTabs()
  for (const id of [first, second]) {
    const client = connections.trySession(id)!.service.requireConnectedClient()
    vi.spyOn(client, 'execCommand').mockReturnValue(new Promise(() => {}))
  }
  void connections.setAway({ away: true, all: true })
  expect([connections.getTransmitConnectionId(), ownFlags(second)]).toEqual([
    null,
    ['away', 'input-muted', 'output-muted'],
  ])
})

test.each([
  { stored: '{"outputMuted":true}', audio: [true, true, false] },
  { stored: '{"inputMuted":true,"outputMuted":true}', audio: [true, true, true] },
  { stored: '{"inputMuted":true', audio: [false, false, false] },
])(
  'microphone, speakers, and the microphone of those who hear again, after a start with $stored',
  ({ stored, audio }) => {
    const folder = mkdtempSync(join(tmpdir(), 'registry-'))
    writeFileSync(join(folder, 'audio-prefs.json'), stored)
    registry = openTestRegistry(folder)
    const { getActiveAudioState, setActiveOutputMuted } = registry.connections
    const { inputMuted, outputMuted } = getActiveAudioState()
    setActiveOutputMuted(false)
    expect([inputMuted, outputMuted, getActiveAudioState().inputMuted]).toEqual(audio)
  },
)
