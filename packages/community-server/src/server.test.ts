import { once } from 'node:events'
import { mkdir, mkdtemp, readFile, rm, rmdir } from 'node:fs/promises'
import { connect, createServer } from 'node:net'
import { networkInterfaces, tmpdir } from 'node:os'
import { join } from 'node:path'
import { readForumAccount } from '@brondal/forum-trust/document.ts'
import { verifyForumSignature } from '@brondal/forum-trust/keys.ts'
import { type ServerReport, WeblistServersResponseSchema } from '@brondal/shared/server-list/records.ts'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { type CommunityServerOptions, startCommunityServer } from './server.ts'

const PASSWORD = 'correct horse'
const JSON_TYPE = { 'Content-Type': 'application/json' }
const HOME: ServerReport = {
  name: 'Home',
  port: 9987,
  clients_online: 1,
  max_clients: 64,
  has_password: false,
  can_create_channels: true,
}
const ada = { username: 'Ada', password: PASSWORD, email: 'ada@example.org' }

/** Whatever one of the services may answer. */
type Reply = Record<'auth-key' | 'data' | 'sign', string> & {
  success: boolean
  me: { email: string }
  items: { id: number }[]
  badges: { id: number }[]
  owned: { id: number }[]
  redeemed: { image_url: string }
}

type CatalogueItem = { download_url: string; image_url: string; size_bytes: number }

afterEach(() => void vi.useRealTimers())

test('somebody opens an account by the form, and it is theirs after a restart too', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'community-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  const first = await community({ folder })
  expect(await (await first.fetch('/')).text()).toMatch(/Open account.*GOOD-MORNING/s)
  // With a double click.
  for (const opened of await Promise.all([first.open(ada), first.open(ada)]))
    expect([opened.status, opened.url]).toEqual([200, `${first.url}/?opened`])
  const { 'auth-key': key } = await first.logIn('ada@EXAMPLE.org')
  await first.close()

  const kept = await readFile(join(folder, 'community.db'), 'latin1')
  expect(kept).toContain('Ada')
  for (const secret of [PASSWORD, key]) expect(kept).not.toContain(secret)

  const second = await community({ folder })
  const { success, data, sign, me } = await second.renew(key)
  expect([success, me.email, verifyForumSignature(data, sign)]).toEqual([true, 'ada@example.org', true])
  expect(readForumAccount(data)).toMatchObject({ username: 'Ada', isStaff: false, isPremium: false })
  // Every voice server gets to read the document.
  expect(data).not.toContain('ada@example.org')
})

const hasIPv6 = networkInterfaces().lo?.some(({ address }) => address === '::1') ?? false
test.runIf(hasIPv6)('no other user of this computer can answer at "localhost"', async () => {
  const { url } = await community()
  const other = createServer().listen(Number(new URL(url).port), '::1')
  await expect(once(other, 'listening')).rejects.toThrow('EADDRINUSE')
})

test('whoever asks on and on without reading gets no second answer', async () => {
  const { url } = await community()
  const { port } = new URL(url)
  const line = connect(Number(port))
  line.write('GET /?opened HTTP/1.1\r\nHost: x\r\n\r\n'.repeat(100))
  let heard = ''
  line.on('data', (data) => {
    heard += data
  })
  await once(line, 'close')
  expect(heard.split('HTTP/1.1').length).toBeLessThan(3)
})

test.each([
  { form: { username: 'aDA', password: `${PASSWORD}s` }, says: 'Diesen Benutzernamen hat schon jemand' },
  { form: { ...ada, username: 'Bert' }, says: 'Mit dieser E-Mail-Adresse gibt es schon ein Konto' },
  { form: { ...ada, username: '<b>' }, says: 'value="&#60;b&#62;"' },
  { form: { username: 'Ada\u3164', password: PASSWORD }, says: 'Ein Benutzername hat' },
  { form: { username: 'Bert', password: 'short' }, says: 'mindestens 8 Zeichen' },
])('the form says why there is no account: $says', async ({ form, says }) => {
  const { open } = await community({ accounts: [ada] })
  const answer = await open(form)
  expect(answer.status).toBe(400)
  expect(await answer.text()).toContain(says)
})

test('a wrong login leads to the form, and each device keeps the key that a renewal leaves as it is', async () => {
  const { url, logIn, renew } = await community({ accounts: [ada] })
  expect(await logIn('Ada', { password: 'wrong' })).toMatchObject({
    success: false,
    code: 3,
    error_message: expect.stringContaining(url),
  })
  const [desk, sofa] = [await logIn('Ada', { device_id: 'desk' }), await logIn('Ada', { device_id: 'sofa' })]
  expect(await renew(desk['auth-key'])).not.toHaveProperty('auth-key')
  await logIn('Ada', { device_id: 'sofa' })
  expect(await renew(desk['auth-key'])).toMatchObject({ success: true })
  expect(await renew(sofa['auth-key'])).toMatchObject({ success: false, code: 'invalid_session' })
})

test('nobody has a login renewed without end, and others still do', async () => {
  const { logIn, renew } = await community({ accounts: [ada, { username: 'Bert', password: PASSWORD }] })
  const [one, other] = [await logIn('Ada'), await logIn('Bert')]
  const renewals = await Promise.all(Array.from({ length: 40 }, () => renew(one['auth-key'])))
  expect(renewals.filter(({ success }) => success)).toHaveLength(30)
  expect(await renew(other['auth-key'])).toMatchObject({ success: true })
})

test('on a full disk questions are answered, and nothing counts as done before it is kept', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'community-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  await (await community({ folder, accounts: [{ username: 'Bert', password: PASSWORD }] })).close()
  const { fetch, open, logIn } = await community({ folder, log: () => {} })
  // Nothing can be written without this file.
  const journal = join(folder, 'community.db-journal')
  await rm(journal)
  await mkdir(journal)
  const refused = await open(ada)
  expect([refused.status, await refused.text()]).toEqual([
    500,
    expect.stringMatching(/^<!doctype html>.*hat nicht geklappt/s),
  ])
  expect((await fetch('/api/servers')).status).toBe(200)
  await rmdir(journal)
  expect(await logIn('Ada')).toMatchObject({ success: true })
})

test('whoever has forgotten their password gets another one, and stays who they are', async () => {
  const { newPassword, logIn, renew } = await community({ accounts: [ada] })
  const before = await logIn('Ada')
  expect(await newPassword('Bert')).toBeUndefined()
  const password = (await newPassword('ada'))!
  expect(await logIn('Ada')).toMatchObject({ success: false })
  const { data } = await logIn('Ada', { password, device_id: 'sofa' })
  expect(readForumAccount(data)).toEqual(readForumAccount(before.data))
  expect(await renew(before['auth-key'])).toMatchObject({ success: false })
})

test('nobody tries passwords without end', async () => {
  const { open, logIn } = await community({ accounts: [ada] })
  for (let count = 0; count < 30; count += 1) await open({ username: '' })
  expect(await logIn('Bert')).toMatchObject({
    success: false,
    error_message: 'Zu viele Versuche. Warte etwas.',
  })
})

test('the time of an answer does not tell which names there are', async () => {
  const { logIn } = await community({ accounts: [ada] })
  const timeOf = async (username: string) => {
    const begin = performance.now()
    await logIn(username, { password: 'wrong' })
    return performance.now() - begin
  }
  const [known, unknown] = [await timeOf('Ada'), await timeOf('Nobody')]
  expect(unknown).toBeGreaterThan(known / 10)
})

test('no page of others sends forms in the name of its readers', async () => {
  const { fetch, url } = await community({ accounts: [ada] })
  const logIn = async ([Origin, site]: [string, string?]) => {
    const body = new URLSearchParams({ username: 'Ada', password: PASSWORD })
    const headers = { Origin, ...(site && { 'Sec-Fetch-Site': site }) }
    return (await fetch('/?web-api/v1/login', { method: 'POST', body, headers })).status
  }
  const own = [[url], ['null', 'same-origin']] as const
  const foreign = [['https://evil.example'], ['null'], ['null', 'cross-site']] as const
  const answers = await Promise.all([...own, ...foreign].map((from) => logIn([...from])))
  expect(answers).toEqual([200, 200, 403, 403, 403])
})

test('behind a proxy everybody counts for themselves, and a household as one', async () => {
  const { port } = await community({ url: 'https://community.example' })
  const send = (from: string, path: string, body?: string | URLSearchParams) => {
    const headers = { 'X-Forwarded-For': `127.0.0.1, ${from}`, ...(typeof body === 'string' && JSON_TYPE) }
    const method = body ? 'POST' : 'GET'
    return fetch(`http://127.0.0.1:${port}${path}`, { method, body, headers })
  }
  const ask = async (...asked: Parameters<typeof send>) => (await send(...asked)).json()
  const guess = (from: string) => ask(from, '/?web-api/v1/login', new URLSearchParams({ username: 'Ada' }))
  for (let count = 0; count < 30; count += 1)
    await send(`2001:db8::${count}`, '/account', new URLSearchParams())
  expect(await guess('2001:db8::abc')).toMatchObject({ code: 'too_many' })
  expect(await guess('::ffff:203.0.113.7')).toMatchObject({ code: 3 })

  await ask('203.0.113.7', '/api/servers', JSON.stringify(HOME))
  await ask('127.0.0.1', '/api/servers', JSON.stringify(HOME))
  await ask('127.0.0.1', '/api/servers', JSON.stringify({ ...HOME, port: 9990, is_local: true }))
  for (const [reader, ...beside] of [
    ['203.0.113.8', 'community.example'],
    ['127.0.0.1', '127.0.0.1', '127.0.0.1'],
  ])
    expect(await ask(reader!, '/api/servers')).toMatchObject({
      servers: ['203.0.113.7', ...beside].map((ip) => ({ ip })),
    })
})

test('badges are redeemed once and shown in as many slots as there are, after that of the team', async () => {
  const badges = ['early-bird', 'night-owl', 'good-listener']
  const { logIn, renew, ask } = await community({ accounts: [{ ...ada, badges, isStaff: true }] })
  const key = (await logIn('Ada'))['auth-key']
  const send = (body: object) => ask('/api/badges.php', body, key)
  const shown = ({ badges }: { badges: { id: number }[] }) => badges.map(({ id }) => id)

  const redeemed = await send({ action: 'redeem', code: ' to-the-top ' })
  expect(redeemed).toMatchObject({ ok: true, equip_max: 3, redeemed: { id: 6, name: 'Mountaineer' } })
  expect([shown(redeemed), redeemed.owned.length]).toEqual([[7, 1, 2, 3], 5])
  expect(await send({ action: 'redeem', code: 'TO-THE-TOP' })).toMatchObject({
    ok: false,
    error: expect.stringMatching(/schon/),
  })
  expect(shown(await send({ action: 'equip', badge_ids: [6, 7, 1] }))).toEqual([7, 6, 1])
  expect(await send({ action: 'equip', badge_ids: [4] })).toMatchObject({ ok: false })
  expect(shown(JSON.parse((await renew(key)).data))).toEqual([7, 6, 1])
  expect((await fetch(redeemed.redeemed.image_url)).headers.get('content-type')).toBe('image/svg+xml')
  expect(await ask('/api/badges.php', { action: 'sync' }, `${key}x`)).toMatchObject({ ok: false })
})

test('a nickname belongs to one account, and the directory is sent again only when it has changed', async () => {
  const { fetch, logIn, ask } = await community({ accounts: [ada, { username: 'Bert', password: PASSWORD }] })
  const [adasKey, bertsKey] = [(await logIn('Ada'))['auth-key'], (await logIn('Bert'))['auth-key']]
  const send = (key: string, body: object) => ask('/api/server-nickname.php', body, key)
  const place = { nickname: 'adas-place', target_type: 'domain', host: 'localhost', port: 9987 }
  const directory = (tag = '') =>
    fetch('/api/server-nickname.php?action=directory', { headers: { 'If-None-Match': tag } })

  const created = await send(adasKey, { action: 'create', ...place })
  expect(created).toMatchObject({ ok: true, max: 5, expiry_days: 30, items: [place] })
  const first = await directory()
  const { target_type, host, port } = place
  expect((await read(first)).items).toEqual({ 'adas-place': { target_type, host, port } })
  const tag = first.headers.get('etag')!
  await send('', { action: 'touch', nickname: 'ADAS-PLACE' })
  expect((await directory(tag)).status).toBe(304)

  const id = created.items[0]!.id
  expect(await send(bertsKey, { action: 'create', ...place, nickname: 'Adas-Place' })).toMatchObject({
    ok: false,
  })
  expect(await send(bertsKey, { action: 'delete', id })).toMatchObject({ ok: false })
  expect(await send(adasKey, { action: 'update', id, ...place, port: 9999 })).toMatchObject({ ok: true })
  expect((await directory(tag)).status).toBe(200)
  const endless = { host: `fe80::1%${'a'.repeat(300)}` }
  for (const wrong of [
    { nickname: 'localhost' },
    { host: 'a b' },
    { target_type: 'ip' },
    { port: 70_000 },
    endless,
  ]) {
    const answer = await send(adasKey, { action: 'create', ...place, nickname: 'other', ...wrong })
    expect(answer).toMatchObject({ ok: false })
  }
  for (let count = 1; count < 5; count += 1) {
    await send(adasKey, { action: 'create', ...place, nickname: `place-${count}` })
  }
  const sixth = await send(adasKey, { action: 'create', ...place, nickname: 'place-5' })
  expect(sixth).toMatchObject({ ok: false, error: expect.stringMatching(/Mehr als 5/) })
})

test('a clock that is a month ahead takes no nickname away but the one that somebody wants', async () => {
  const { fetch, logIn, ask } = await community({ accounts: [ada, { username: 'Bert', password: PASSWORD }] })
  const [adasKey, bertsKey] = [(await logIn('Ada'))['auth-key'], (await logIn('Bert'))['auth-key']]
  const take = (key: string, nickname: string, host: string) =>
    ask('/api/server-nickname.php', { action: 'create', nickname, host, target_type: 'domain', port: 1 }, key)
  for (const nickname of ['home', 'garden']) await take(adasKey, nickname, 'ada.example')
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 31 * 86_400_000 })
  await take(bertsKey, 'Home', 'bert.example')
  vi.useRealTimers()
  const { items } = await read(await fetch('/api/server-nickname.php?action=directory'))
  expect(items).toMatchObject({ garden: { host: 'ada.example' }, Home: { host: 'bert.example' } })
  expect(Object.keys(items)).toHaveLength(2)
})

test('the public list drops servers that close or fall silent, and takes no report that would spoil it', async () => {
  const { fetch, report } = await community()
  const listed = async () => {
    const list = WeblistServersResponseSchema.parse(await (await fetch('/api/servers')).json())
    return list.servers.map(({ ip, port }) => `${ip}:${port}`)
  }
  await report(HOME)
  await report({ ...HOME, port: 9988 })
  for (const wrong of [{ clients_online: -1 }, { port: 1.5 }, { name: ' ' }, { has_password: 'no' }]) {
    expect((await report({ ...HOME, ...wrong })).status).toBe(400)
  }
  expect((await report({ ...HOME, ip: '203.0.113.7' })).status).toBe(200)
  expect(await listed()).toEqual(['127.0.0.1:9987', '127.0.0.1:9988'])
  await report({ port: 9987 }, 'DELETE')
  expect(await listed()).toEqual(['127.0.0.1:9988'])
  const later = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 91_000)
  onTestFinished(() => later.mockRestore())
  expect(await listed()).toEqual([])
})

test('an invitation leads on to the server that it names, and says which that is', async () => {
  const { fetch: ask } = await community()
  const link = 'bdl2server://[2001:db8::1]:9988?port=9988&password=a%2Bb%22%3E'
  // A page of others only leads to the page with the link. Old browsers do not say who it was.
  for (const from of ['none', 'same-origin', 'same-site', 'cross-site', '']) {
    const headers = { 'Sec-Fetch-Site': from }
    const page = await ask('/s/%5B2001%3Adb8%3A%3A1%5D%3A9988/?port=9988&password=a%2Bb%22%3E', { headers })
    const leadsOn = ['none', 'same-origin'].includes(from)
    expect(page.headers.get('refresh')).toBe(leadsOn ? `0; url=${link}` : null)
    expect(await page.text()).toContain(`href="${link.replaceAll('&', '&#38;')}"`)
  }
  expect(await (await ask('/s/home.example%40evil.example/')).text()).not.toContain('<h1>home')
  for (const wrong of ['', 'a%3Cb', '%0D%0A']) expect((await ask(`/s/${wrong}`)).status).toBe(400)
})

test('the catalogue lists what lies in its folders, with an archive and a picture of each', async () => {
  const { fetch: ask, url } = await community()
  const { items } = (await (await ask('/api/packs.php?type=theme')).json()) as { items: CatalogueItem[] }
  expect(items).toMatchObject([{ id: 'lamplight', type: 'theme', name: 'Lamplight' }])
  const { download_url, image_url, size_bytes } = items[0]!
  const archive = Buffer.from(await (await fetch(download_url)).arrayBuffer())
  expect([archive.length, archive.includes('theme.css')]).toEqual([size_bytes, true])
  expect((await fetch(image_url)).headers.get('content-type')).toBe('image/png')
  expect((await fetch(`${url}/packs/archive?id=../src`)).status).toBe(404)
})

const read = (response: Response) => response.json() as Promise<Reply>

/** A server that ends with the test, and what clients ask of it. */
async function community(options: CommunityServerOptions = {}) {
  const server = await startCommunityServer(options)
  let closing: Promise<void> | undefined
  const close = () => (closing ??= server.close())
  onTestFinished(close)
  const ask = (path: string, init?: RequestInit) => fetch(server.url + path, init)
  const headers = { 'Accept-Language': 'de', ...JSON_TYPE }
  return {
    ...server,
    close,
    fetch: ask,
    open: (form: Record<string, string>) =>
      ask('/account', {
        method: 'POST',
        body: new URLSearchParams(form),
        headers: { 'Accept-Language': 'de', Accept: 'text/html' },
      }),
    async logIn(username: string, form: Record<string, string> = {}) {
      const body = new URLSearchParams({ username, password: PASSWORD, ...form })
      const login = { method: 'POST', body, headers: { 'Accept-Language': 'de' } }
      return read(await ask('/?web-api/v1/login', login))
    },
    renew: async (key: string) => read(await ask(`/?web-api/v1/renew&auth_key=${key}`)),
    async ask(path: string, body: object, key: string) {
      const request = {
        method: 'POST',
        body: JSON.stringify(body),
        headers: { ...headers, 'X-Forum-Auth': key },
      }
      return read(await ask(path, request))
    },
    report: (body: object, method = 'POST') =>
      ask('/api/servers', { method, body: JSON.stringify(body), headers }),
  }
}
