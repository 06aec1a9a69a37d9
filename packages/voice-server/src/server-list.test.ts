import { startCommunityServer } from '@brondal/community-server/server.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { connectTestClient } from './testing/test-client.ts'
import { serverWith } from './testing/test-server.ts'

test('a public server is in the list until its administrator takes it off or it closes', async () => {
  const community = await startCommunityServer()
  onTestFinished(() => community.close())
  const list = async () =>
    (await (await fetch(`${community.url}/api/servers`)).json()) as { servers: object[] }
  const listed = (servers: object[]) =>
    soon(async () => expect((await list()).servers).toMatchObject(servers))
  const options = { communityUrl: community.url, name: 'Home', password: 'open sesame' }

  vi.useFakeTimers({ toFake: ['setInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  const { server } = await serverWith([], { ...options, isPublic: true })
  const { server: hidden } = await serverWith([], options)
  const row = { name: 'Home', ip: '127.0.0.1', port: server.port, clients_online: 0, has_password: true }
  await listed([{ ...row, max_clients: 64, can_create_channels: true }])

  const ada = await connectTestClient(server.port, 'Ada', { init: { client_server_password: 'open sesame' } })
  vi.advanceTimersByTime(30_000)
  await listed([{ ...row, clients_online: 1 }])
  await ada.ask('serveredit', { virtualserver_weblist_enabled: 0 })
  vi.advanceTimersByTime(30_000)
  await listed([])
  await ada.ask('serveredit', { virtualserver_weblist_enabled: 1 })
  vi.advanceTimersByTime(30_000)
  await listed([{ ...row, clients_online: 1 }])
  await Promise.all([server.close(), hidden.close()])
  await listed([])
})

test('without a community server the log says so once', async () => {
  const said: string[] = []
  vi.useFakeTimers({ toFake: ['setInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  const log = (text: string) => said.push(text)
  await serverWith([], { communityUrl: 'http://127.0.0.1:9', isPublic: true, log })
  await soon(() => expect(said).toHaveLength(1))
  vi.advanceTimersByTime(90_000)
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(said).toEqual([expect.stringContaining('public list')])
})
