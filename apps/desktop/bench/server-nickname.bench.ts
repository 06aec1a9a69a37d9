import { startCommunityServer } from '@brondal/community-server/server.ts'
import { startVoiceServer } from '@brondal/voice-server/server.ts'
import { openTestRegistry } from '../src/connections/testing.ts'

/** In each of two ways: after 15 short visits in a row, the server refuses more. */
const CONNECTS = 7

/** Somebody types what a server is called, or where it is. */
export default async function measure() {
  for (const method of ['info', 'warn'] as const) console[method] = () => {}
  const ada = { username: 'Ada', password: 'a long secret' }
  const community = await startCommunityServer({ accounts: [ada] })
  process.env.BRONDAL_COMMUNITY_URL = community.url
  const server = await startVoiceServer()
  const registry = openTestRegistry()
  await registry.forum.login(ada)
  const target = { host: '127.0.0.1', port: server.port }
  await registry.ask('serverNicknames.create', { nickname: 'home', targetType: 'ip', ...target })

  const times: Record<string, number[]> = { home: [], [`127.0.0.1:${server.port}`]: [] }
  for (let connect = 0; connect < CONNECTS; connect++) {
    for (const [address, measured] of Object.entries(times)) {
      const start = performance.now()
      await registry.connections.connect({ address, nickname: 'Ada' })
      measured.push(performance.now() - start)
      await registry.connections.disconnect()
    }
  }
  await registry.close()
  await Promise.all([server.close(), community.close()])

  const [byNickname, byAddress] = Object.values(times).map(
    (all) => all.sort((a, b) => a - b)[Math.floor(CONNECTS / 2)],
  ) as [number, number]
  return [
    { name: 'connect by address', value: byAddress, unit: 'ms' },
    { name: 'more by a known nickname', value: byNickname - byAddress, unit: 'ms', aim: 'at most 5' },
  ]
}
