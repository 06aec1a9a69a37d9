import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { signDocument } from '@brondal/community-server/accounts/signing-key.ts'
import { type CommunityServer, startCommunityServer } from '@brondal/community-server/server.ts'
import { loginKeyOf, newLoginKey, publicLoginKey } from '@brondal/forum-trust/login-key.ts'
import type { ForumBadge, ForumIdentity } from '@brondal/shared/forum/records.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { ForumService } from './service.ts'
import { plainStore } from './testing.ts'

const HOUR = 60 * 60 * 1000
const password = 'correct horse'
const badges = ['early-bird', 'night-owl', 'good-listener', 'storyteller']
let community: CommunityServer
let folder: string

beforeAll(async () => {
  const accounts = [
    { username: 'Ada', password, email: 'ada@example.org', badges, isStaff: true, isPremium: true },
    { username: 'Bert', password },
  ]
  community = await startCommunityServer({ accounts })
})
afterAll(() => community.close())
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'forum-'))
  vi.stubEnv('BRONDAL_COMMUNITY_URL', community.url)
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(() => {
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
  rmSync(folder, { recursive: true })
})

function open() {
  const forum = new ForumService(folder, Promise.resolve(plainStore))
  const told: (string | undefined)[] = []
  forum.onChanged((account) => told.push(account?.username))
  return { forum, told }
}
const logIn = (forum: ForumService, username = 'Ada') => forum.login({ username, password })
const names = (shown: ForumBadge[] | ForumIdentity | null = []) =>
  (Array.isArray(shown) ? shown : (shown?.badges ?? [])).map(({ name }) => name)

test('a login lasts until the logout, over restarts, and everybody is told', async () => {
  const { forum, told } = open()
  await expect(forum.login({ username: 'Ada', password: 'wrong' })).rejects.toThrow(community.url)
  expect([await forum.getAccount(), told, readdirSync(folder)]).toEqual([null, [], []])
  await logIn(forum)
  // The login waits for no badges, and an account that is kept has them.
  await soon(() => expect(forum.getBadgesState()?.equipMax).toBe(5))
  const account = forum.getIdentity()
  expect(account).toMatchObject({ username: 'Ada', email: 'ada@example.org', isStaff: true, isPremium: true })
  for (const secret of [forum.getAuthToken()!, (await forum.ensureFreshHandshakeIdentity())!.proof])
    expect(JSON.stringify(account)).not.toContain(secret)

  const restarted = open()
  expect(await restarted.forum.getAccount()).toEqual(account)
  restarted.forum.logout()
  expect([restarted.forum.getIdentity(), restarted.told, readdirSync(folder)]).toEqual([
    null,
    ['Ada', undefined],
    [],
  ])
  expect(await restarted.forum.ensureFreshHandshakeIdentity()).toBeNull()
})

test('badges are redeemed and put into slots, that of the team beside them', async () => {
  const { forum } = open()
  await expect(forum.syncBadges()).rejects.toThrow('Forum-Login erforderlich')
  await logIn(forum)
  const { redeemed, owned, equipMax, permanentBadges } = await forum.redeemBadge({ code: ' to-the-top ' })
  expect([redeemed?.name, owned.length, equipMax]).toEqual(['Mountaineer', 6, 5])
  const [team] = permanentBadges
  await forum.equipBadges({ badgeIds: [4, team!.id, 1] })
  const shown = ['Brondal Team', 'Storyteller', 'Early Bird']
  expect([names(forum.getBadges()), names(forum.getIdentity())]).toEqual([shown, shown])
  await expect(forum.redeemBadge({ code: 'nothing' })).rejects.toThrow('Code')
  expect(names(open().forum.getBadges())).toEqual([])
  expect(names(await open().forum.getAccount())).toEqual(shown)
})

test('the profile is there even when the badges are not', async () => {
  const { fetch } = globalThis
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (...asked) => {
    const address = String(asked[0])
    if (address.includes('/api/badges.php')) return Response.json({ ok: false }, { status: 500 })
    if (address.includes('/api/client')) return Response.json({ me: { user_email: 'bert@example.org' } })
    return fetch(...asked)
  })
  const { forum } = open()
  expect((await logIn(forum, 'Bert')).email).toBeUndefined()
  await soon(() => expect(forum.getIdentity()?.email).toBe('bert@example.org'))
})

/** The next answer of the forum comes only after this has been called. */
function holdNextAnswer(): () => void {
  const { fetch } = globalThis
  const { promise, resolve } = Promise.withResolvers<void>()
  vi.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...asked) => {
    const answer = await fetch(...asked)
    await promise
    return answer
  })
  return resolve
}

test.each([
  { question: 'a sync of badges', ask: (forum: ForumService) => forum.syncBadges() },
  { question: 'another login', ask: (forum: ForumService) => logIn(forum) },
])('the answer to $question comes too late for who has logged in or out since', async ({ ask }) => {
  const { forum, told } = open()
  await logIn(forum)
  await soon(() => expect(forum.getBadgesState()?.equipMax).toBe(5))
  for (const change of [() => logIn(forum, 'Bert'), () => forum.logout()]) {
    const answer = holdNextAnswer()
    const asked = expect(ask(forum)).rejects.toThrow('an- oder abgemeldet')
    await change()
    answer()
    await asked
  }
  expect([forum.getIdentity(), told, readdirSync(folder)]).toEqual([
    null,
    expect.arrayContaining(['Bert', undefined]),
    [],
  ])
})

/** What an earlier run has left: a login whose document was signed some hours ago. */
async function storeLogin({
  hours,
  token,
  isChanged,
  isWithoutKey,
}: {
  hours: number
  token: string
  isChanged?: boolean
  isWithoutKey?: boolean
}) {
  const loginKey = isWithoutKey ? undefined : newLoginKey()
  const login = { data_age: Date.now() - hours * HOUR, login_key: loginKey && publicLoginKey(loginKey) }
  const forumData = ` ${JSON.stringify({ user_id: 7, user_name: 'Ada', ...login })}`
  const forumProof = await signDocument(isChanged ? `${forumData} ` : forumData)
  const flags = { verified: true, isStaff: false, isPremium: false }
  const session = { username: 'Ada', userId: 7, token, forumData, forumProof, loginKey, ...flags }
  writeFileSync(join(folder, 'forum-session.bin'), JSON.stringify(session))
  return forumData
}

test.each([
  { hours: 1, forumIs: 'away', gives: 'the stored one' },
  { hours: 30, forumIs: 'there', gives: 'a new one' },
  { hours: 30, forumIs: 'away', gives: 'the stored one' },
  { hours: 30, forumIs: 'refusing', gives: 'the stored one' },
  { hours: 50, forumIs: 'there', gives: 'a new one' },
  { hours: 50, forumIs: 'away', gives: /erneuert sie sich von selbst/, stays: true },
  { hours: 50, forumIs: 'refusing', gives: /Forum-Sitzung abgelaufen/ },
  { hours: 1, isChanged: true, forumIs: 'there', gives: 'a new one' },
  { hours: 1, isChanged: true, forumIs: 'refusing', gives: /Erneuerung fehlgeschlagen/ },
  { hours: 1, isWithoutKey: true, forumIs: 'there', gives: 'a new one' },
  { hours: 1, isWithoutKey: true, forumIs: 'away', gives: 'the stored one' },
])('a document of $hours h, changed: $isChanged, while the forum is $forumIs', async (row) => {
  const { hours, isChanged, isWithoutKey, forumIs, gives, stays } = row
  const token = forumIs === 'there' ? await newToken() : 'revoked'
  const stored = await storeLogin({ hours, token, isChanged, isWithoutKey })
  if (forumIs === 'away') vi.stubEnv('BRONDAL_COMMUNITY_URL', 'http://127.0.0.1:1')
  const { forum, told } = open()
  const fetched = vi.spyOn(globalThis, 'fetch')
  const both = Promise.all([forum.ensureFreshHandshakeIdentity(), forum.ensureFreshHandshakeIdentity()])
  if (gives instanceof RegExp) {
    await expect(both).rejects.toThrow(gives)
    expect([!!forum.getIdentity(), told.length]).toEqual(stays ? [true, 1] : [false, 2])
    return
  }
  const [identity, same] = await both
  expect(same).toEqual(identity)
  expect(identity?.data === stored).toBe(gives === 'the stored one')
  expect(loginKeyOf(identity!.data) === publicLoginKey(identity!.loginKey)).toBe(
    !isWithoutKey || gives === 'a new one',
  )
  expect(fetched.mock.calls.length).toBeLessThanOrEqual(1)
  expect(readFileSync(join(folder, 'forum-session.bin'), 'utf8')).toContain(JSON.stringify(identity?.data))
})

async function newToken(): Promise<string> {
  const { forum } = open()
  await logIn(forum)
  const token = forum.getAuthToken()!
  forum.logout()
  return token
}

test('a forum that never answers holds nobody up for long', async () => {
  const silent = createServer(() => {})
  await new Promise<void>((listening) => silent.listen(0, '127.0.0.1', listening))
  vi.stubEnv('BRONDAL_COMMUNITY_URL', `http://127.0.0.1:${(silent.address() as AddressInfo).port}`)
  const timeout = vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => {
    expect(ms).toBe(10_000)
    return AbortSignal.abort(new DOMException('late', 'TimeoutError'))
  })
  await expect(logIn(open().forum)).rejects.toThrow('antwortet nicht')
  const stored = await storeLogin({ hours: 30, token: 'key' })
  expect((await open().forum.ensureFreshHandshakeIdentity())?.data).toBe(stored)
  timeout.mockRestore()
  silent.close()
})

test.each([
  { ask: 'a login', with: (forum: ForumService) => logIn(forum) },
  { ask: 'a sync of badges', with: (forum: ForumService) => forum.syncBadges() },
])('of a refusal that has no end, people read the beginning: $ask', async ({ with: ask }) => {
  const { forum } = open()
  await logIn(forum)
  await soon(() => expect(forum.getBadgesState()?.equipMax).toBe(5))
  const refusal = { status: 'error', ok: false, error: 'No. '.repeat(1e6), errors: ['No. '.repeat(1e6)] }
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json(refusal))
  const { message } = await ask(forum).catch((error) => error)
  expect(message).toMatch(/^No\. /)
  expect(message.length).toBeLessThan(1000)
})

test('a list of badges that has no end does not stop the application', async () => {
  const { forum } = open()
  await logIn(forum)
  await soon(() => expect(forum.getBadgesState()?.equipMax).toBe(5))
  const team = Array.from({ length: 200_000 }, (_, id) => ({ id: id + 1, name: 'Team' }))
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({ ok: true, badges: team }))
  expect((await forum.syncBadges()).badges).toHaveLength(1000)
})
