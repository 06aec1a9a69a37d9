import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestSession, type TestSession } from '../test-session.ts'

let server: VoiceServer
let sessions: TestSession[]

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  sessions = []
  server = await startVoiceServer()
})

afterEach(async () => {
  await Promise.all(sessions.map(({ service }) => service.disconnect()))
  await server.close()
  vi.restoreAllMocks()
})

async function connected(nickname: string): Promise<TestSession> {
  const session = openTestSession(nickname)
  sessions.push(session)
  await session.connect(server.port)
  return session
}

/** Numbers that look random, but are the same in every run. */
function dice(seed: number) {
  return (sides: number) => {
    seed = (seed * 48_271) % 2_147_483_647
    return seed % sides
  }
}

test('whoever gets another name than they asked for reads why', async () => {
  const ada = await connected('\u3164Ada  L.')
  const double = await connected('\u0410da L.')
  const line = 'Du heißt hier „\u0410da L.1“: „\u0410da L.“ ist'
  expect(double.log).toContainEqual(expect.stringContaining(line))
  expect(ada.log).not.toContainEqual(expect.stringContaining('Du heißt hier'))
})

test('who was there all the time sees the same as who comes later', async () => {
  const [ada, bob] = [await connected('Ada'), await connected('Bob')]
  const client = ada.service.requireConnectedClient()
  const roll = dice(8)
  const channels = server.scene.addChannels(
    Array.from({ length: 12 }, (_, index) => ({ name: `Room ${index}` })),
  )
  const pick = () => String(channels[roll(channels.length)])
  const refusals: unknown[] = []
  for (let turn = 0; turn < 150; turn++) {
    const place = { cid: pick(), cpid: roll(3) ? '0' : pick(), order: roll(2) ? '0' : pick() }
    const command = roll(5) ? 'channelmove' : 'channeldelete'
    await client.execCommand(command, place).catch((error) => refusals.push(error))
    if (!roll(4)) channels.push(...server.scene.addChannels([{ name: `Late ${turn}` }]))
  }
  expect(refusals.length).toBeLessThan(100)
  await client.execCommand('clientupdate', { client_nickname: 'Ada L.' })

  const cleo = await connected('Cleo')
  await soon(() => {
    expect(cleo.names()).toContain('Ada L.')
    expect(ada.names()).toEqual(cleo.names())
    expect(bob.names()).toEqual(cleo.names())
  })
})
