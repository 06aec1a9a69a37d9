import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type CommunityServer, startCommunityServer } from '@brondal/community-server/server.ts'
import type { VoipBlacklist } from '@brondal/shared/voip-blacklist/records.ts'
import { dialog } from '@brondal/shell/index.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestRegistry, type TestRegistry } from '../connections/testing.ts'
import { allSaved } from '../settings/save-json.ts'
import { VoipBlacklistService, voipBlacklistOf } from './blacklist.ts'

const WARNING = 'Sie verbinden sich auf einen Brondal Server, der eine ungültige Lizenz zu nutzen scheint.'

let folder: string
let community: CommunityServer
let server: VoiceServer
let registry: TestRegistry

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  folder = mkdtempSync(join(tmpdir(), 'voip-blacklist-'))
  community = await startCommunityServer({ folder })
  vi.stubEnv('BRONDAL_COMMUNITY_URL', community.url)
  server = await startVoiceServer({ name: 'Home' })
  registry = openTestRegistry()
})
afterEach(async () => {
  await registry.close()
  await Promise.all([server.close(), community.close()])
  rmSync(folder, { recursive: true })
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
})

function publish(list: VoipBlacklist): Promise<void> {
  writeFileSync(join(folder, 'voip-blacklist.json'), JSON.stringify(list))
  return voipBlacklistOf(registry.application).refresh()
}

test('people are warned of a bad server, and it is for them to go on', async () => {
  await publish({ '127.0.0.1': 'blacklisted' })
  const asked = vi.spyOn(dialog, 'showMessageBox').mockResolvedValueOnce({ response: 1 })
  const connect = () =>
    registry.connections.connect({ address: `localhost:${server.port}`, nickname: 'Ada', newTab: true })
  expect(await connect()).toBe('disconnected')
  expect(registry.connections.listConnections().connections).toEqual([])
  const log = registry.sent('connection.eventLogged').map(({ text, level }) => [text, level])
  expect(log).toEqual([
    [WARNING, 'error'],
    ['Verbindung abgelehnt.', 'error'],
  ])

  asked.mockResolvedValueOnce({ response: 0 })
  expect(await connect()).toBe('connected')
  expect(asked).toHaveBeenLastCalledWith(expect.objectContaining({ message: WARNING, defaultId: 1 }))
})

test.each<{ list: VoipBlacklist; address: string; verdict?: string }>([
  { list: {}, address: 'localhost' },
  { list: { 'voice.invalid': 'marked' }, address: 'ts3server://VOICE.invalid.?port=1', verdict: 'marked' },
  { list: { '127.0.0.1:9987': 'marked' }, address: 'localhost', verdict: 'marked' },
  { list: { '127.0.0.1:9987': 'marked' }, address: 'localhost:9988' },
  { list: { '0:0::1': 'marked', '[::1]:5': 'blacklisted' }, address: '[::1]:5', verdict: 'blacklisted' },
])('with the list $list, $address is $verdict', async ({ list, address, verdict }) => {
  await publish(list)
  await allSaved()
  // The next start knows it without being told.
  const blacklist = new VoipBlacklistService(registry.settingsFolder)
  expect(await blacklist.findVerdict(address)).toBe(verdict)
})
