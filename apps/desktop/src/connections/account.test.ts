import { signDocument } from '@brondal/community-server/accounts/signing-key.ts'
import { type CommunityServer, startCommunityServer } from '@brondal/community-server/server.ts'
import { newLoginKey, publicLoginKey } from '@brondal/forum-trust/login-key.ts'
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestRegistry, type TestRegistry } from './testing.ts'

const account = { username: 'Ada', password: 'a long secret' }
const logged: unknown[] = []
let community: CommunityServer
let server: VoiceServer
let ada: TestRegistry
let bert: TestRegistry

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error', 'log', 'debug'] as const)
    vi.spyOn(console, method).mockImplementation((...line) => void logged.push(line))
  community = await startCommunityServer({ accounts: [{ ...account, badges: ['early-bird'] }] })
  vi.stubEnv('BRONDAL_COMMUNITY_URL', community.url)
  server = await startVoiceServer({ name: 'Home' })
  ada = openTestRegistry()
  bert = openTestRegistry()
  await ada.forum.login(account)
})

afterEach(async () => {
  await Promise.all([ada.close(), bert.close()])
  await Promise.all([server.close(), community.close()])
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
  logged.length = 0
})

const connect = (registry: TestRegistry, nickname: string, useForumIdentity = false) =>
  registry.connections.connect({ address: `127.0.0.1:${server.port}`, nickname, useForumIdentity })

const people = (nodes: TreeNode[]): TreeNode[] =>
  nodes.flatMap((node) => [...(node.type === 'user' ? [node] : []), ...people(node.children ?? [])])
const find = (registry: TestRegistry, name: string) =>
  people(registry.connections.tryActive()?.model.tree ?? []).find((node) => node.name === name)
const badgesOf = (registry: TestRegistry, name: string) =>
  find(registry, name)?.meta?.trailingIcons?.map(({ title }) => title)
const panelOf = (registry: TestRegistry, name: string) =>
  registry.ask('connection.getUserInfo', find(registry, name)!.id)
const linesOf = (registry: TestRegistry) => registry.sent('connection.eventLogged').map(({ text }) => text)

test('others see the account and its badges, until people log out', async () => {
  await connect(bert, 'Bert')
  await connect(ada, 'Ada', true)
  for (const registry of [ada, bert])
    await soon(() => expect(badgesOf(registry, 'Ada')).toEqual(['Early Bird']))
  await ada.forum.redeemBadge({ code: 'ALL-EARS' })
  for (const registry of [ada, bert])
    await soon(() => expect(badgesOf(registry, 'Ada')).toEqual(['Early Bird', 'Good Listener']))
  expect(await panelOf(bert, 'Ada')).toMatchObject({
    forumAccount: 'Ada',
    badges: [{ name: 'Early Bird' }, { name: 'Good Listener' }],
  })

  const { data, proof, loginKey } = (await ada.forum.ensureFreshHandshakeIdentity())!
  const told = JSON.stringify([logged, ada.events, bert.events])
  for (const secret of [account.password, ada.forum.getAuthToken()!, proof, data, loginKey])
    expect(told).not.toContain(JSON.stringify(secret).slice(1, -1))

  ada.forum.logout()
  for (const registry of [ada, bert]) await soon(() => expect(badgesOf(registry, 'Ada')).toEqual([]))
})

test('who comes back by itself is the same person with a fresh document, and without the account an identity', async () => {
  await connect(ada, 'Ada', true)
  const whoIs = async () => (await panelOf(ada, 'Ada'))?.forumAccount
  await soon(async () => expect(await whoIs()).toBe('Ada'))
  const ask = vi.spyOn(ada.forum, 'ensureFreshHandshakeIdentity')
  async function loseServer() {
    const { port } = server
    await server.close()
    await soon(() => expect(ada.connections.tryActive()?.model.state).toBe('reconnecting'))
    server = await startVoiceServer({ name: 'Home', port })
    // Its attempt comes at once.
    await ada.connections.handleSystemResume()
    await soon(() => expect(find(ada, 'Ada')).toBeDefined())
  }
  await loseServer()
  expect([ask.mock.calls.length, await whoIs()]).toEqual([1, 'Ada'])
  ada.forum.logout()
  await loseServer()
  expect(await whoIs()).toBeUndefined()
  expect(linesOf(ada)).toContainEqual(
    expect.stringMatching(/Sitzung fehlt.* — verbinde mit Brondal-Identität/),
  )
})

test.each([
  { what: 'a changed document', hours: 1, change: ' ', says: 'Signaturprüfung fehlgeschlagen' },
  { what: 'one of 49 hours', hours: 49, change: '', says: 'Forum-Identität abgelaufen' },
])('where $what is refused, people go on as their identity', async ({ hours, change, says }) => {
  const loginKey = newLoginKey()
  const login = { login_key: publicLoginKey(loginKey), data_age: Date.now() - hours * 3_600_000 }
  const data = JSON.stringify({ user_id: 7, user_name: 'Ada', ...login })
  const identity = { data: data + change, proof: await signDocument(data), loginKey }
  const refused = vi.spyOn(ada.forum, 'ensureFreshHandshakeIdentity').mockResolvedValue(identity)
  expect(await connect(ada, 'Ada', true)).toBe('connected')
  await soon(() => expect(badgesOf(ada, 'Ada')).toContain('Early Bird'))
  expect((await panelOf(ada, 'Ada'))?.forumAccount).toBeUndefined()
  expect(linesOf(ada)).toEqual(
    expect.arrayContaining([
      expect.stringContaining(says),
      'Server akzeptiert die Forum-Identität nicht — verbinde mit Brondal-Identität',
    ]),
  )
  // Whoever asks for their account again gets it.
  refused.mockRestore()
  await connect(ada, 'Ada', true)
  await soon(async () => expect((await panelOf(ada, 'Ada'))?.forumAccount).toBe('Ada'))
})

test('a clock that is behind keeps no account out, and people read that it is wrong', async () => {
  const stored = (await ada.forum.ensureFreshHandshakeIdentity())!
  const data = JSON.stringify({ ...JSON.parse(stored.data), data_age: Date.now() - 49 * 3_600_000 })
  const outdated = { ...stored, data, proof: await signDocument(data) }
  vi.spyOn(ada.forum, 'ensureFreshHandshakeIdentity').mockResolvedValueOnce(outdated)
  await connect(ada, 'Ada', true)
  await soon(async () => expect((await panelOf(ada, 'Ada'))?.forumAccount).toBe('Ada'))
  expect((await ada.forum.ensureFreshHandshakeIdentity())!.data).not.toBe(stored.data)
  expect(linesOf(ada)).toContainEqual(expect.stringContaining('Uhren geht falsch'))
})

test('without an account nobody connects as one', async () => {
  await expect(connect(bert, 'Bert', true)).rejects.toThrow('Forum-Sitzung fehlt')
  expect(bert.connections.listConnections().connections).toEqual([])
})
