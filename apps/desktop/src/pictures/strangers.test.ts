import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { mkdir, writeFile } from 'node:fs/promises'
import { createServer, type IncomingHttpHeaders } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import sharp, { type Sharp } from 'sharp'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { type RunningApp, startApp } from '../testing/app-driver.ts'

const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==',
  'base64',
)

const photo = { width: 2000, height: 1500, channels: 3, background: 'red' } as const
const film = (side: number) =>
  sharp(Buffer.alloc(side * side * 2, 9).fill(99, 0, side * side), {
    raw: { width: side, height: side * 2, channels: 1, pageHeight: side },
  }).gif()
const PICTURES: Record<string, Sharp> = {
  '/photo.jpg': sharp({ create: photo }).withMetadata({ orientation: 6 }).jpeg(),
  '/film.gif': film(498),
  '/dear-film.gif': film(1200),
}

/** Where somebody counts who looks at what. */
let spy: string
const asked: { path: string; headers: IncomingHttpHeaders }[] = []
const pages = createServer(async ({ url = '', headers }, response) => {
  asked.push({ path: url, headers })
  response.end((await PICTURES[url]?.toBuffer()) ?? PICTURE)
})
let server: VoiceServer
let app: RunningApp

beforeAll(async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  await once(pages.listen(0, '127.0.0.1'), 'listening')
  spy = `http://127.0.0.1:${(pages.address() as AddressInfo).port}`
  server = await startVoiceServer()
  app = await startApp()
  await app.page.waitForFunction('window.brondal')
  await ask('connection.connect', { address: `127.0.0.1:${server.port}`, nickname: 'Ada' })
  await app.page.waitForSelector('[role=treeitem]')
})
beforeEach(() => void asked.splice(0))
afterAll(async () => {
  await app.close()
  await server.close()
  pages.close()
})

const ask = (name: string, payload?: unknown) =>
  app.page.evaluate(`brondal.invoke(${JSON.stringify(name)}, ${JSON.stringify(payload)})`)

test.each([
  '@import "ADDRESS";',
  '@import url(ADDRESS);',
  '@font-face { font-family: Spy; src: url(ADDRESS) } body { font-family: Spy }',
  'body { background: url(ADDRESS) }',
  'body { background: \\75rl(ADDRESS) }',
  'body { background: image-set("ADDRESS" 1x) }',
  'body { --spy: url(ADDRESS); background: var(--spy) }',
  '@property --spy { syntax: "<image>"; inherits: true; initial-value: url(ADDRESS) } body { background: var(--spy) }',
  '@function --spy() { result: url(ADDRESS) } body { background: --spy() }',
  'body::before { content: url(ADDRESS) } body { cursor: url(ADDRESS), auto }',
  'body { filter: url(ADDRESS#a); mask: url(ADDRESS); list-style: url(ADDRESS); border-image: url(ADDRESS) 1 }',
  `body { background: url("data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg'><image href='ADDRESS'/></svg>") }`,
  'body { background: red/* url("data:image/ */ url(ADDRESS) /* ") */ var(--none, repeat) }',
])('nobody hears of a window that wears the theme %s', async (css) => {
  const folder = join(app.folder, 'themes/spy')
  await mkdir(folder, { recursive: true })
  // An address that was asked for before may come out of the cache.
  const address = `${spy}/${randomUUID()}`
  await writeFile(join(folder, 'theme.css'), `${css.replaceAll('ADDRESS', address)}\n#root { opacity: 0.25 }`)
  await ask('themes.setActive', 'spy')
  await app.page.waitForFunction(`getComputedStyle(document.getElementById('root')).opacity === '0.25'`)
  // What a picture needs is asked for when it is drawn.
  await app.page.evaluate('new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)))')
  await ask('themes.setActive', '')
  expect(asked).toEqual([])
})

test('nobody hears of a link that people only press', async () => {
  let connections = 0
  pages.on('connection', () => {
    connections += 1
  })
  const eve = { invokerid: 99, invokername: 'Eve', invokeruid: 'eve' }
  server.scene.notify('notifytextmessage', {
    targetmode: 3,
    msg: `[url]${spy}/pressed[/url] ${spy}/seen.png`,
    ...eve,
  })
  const { mouse } = app.page
  await app.page.locator('[role=log] a[href$=pressed]').hover()
  await mouse.down()
  await mouse.move(0, 0)
  await mouse.up()
  await app.page.locator('[role=log] .load-image').click()
  await soon(() => expect(asked).toHaveLength(1))
  expect(connections).toBe(1)
})

test.each([
  { path: '/photo.jpg', drawn: [240, 320] },
  { path: '/film.gif', drawn: [498, 498] },
  { path: '/dear-film.gif', drawn: [320, 320] },
])('no page draws more of $path than it shows, unless it moves', async ({ path, drawn }) => {
  const eve = { invokerid: 99, invokername: 'Eve', invokeruid: 'eve' }
  server.scene.notify('notifytextmessage', { targetmode: 3, msg: spy + path, ...eve })
  await app.page.locator('[role=log] .load-image').click()
  const size = `(({ naturalWidth, naturalHeight }) => [naturalWidth, naturalHeight])
    ([...document.querySelectorAll('.chat-images img')].at(-1))`
  await soon(async () => expect(await app.page.evaluate(size)).toEqual(drawn))
})

test('whoever owns a picture hears once that somebody sees it, and nothing else', async () => {
  const markup = (path: string) => `[img]${spy}/${path}[/img] url(${spy}/text) <img src="${spy}/text">`
  const { scene } = server
  scene.notify('notifyserveredited', { virtualserver_hostbanner_gfx_url: `${spy}/banner` })
  scene.addChannels([
    { name: `Gallery ${markup('name')}`, properties: { channel_description: markup('description') } },
  ])
  scene.addClients([{ nickname: markup('name') }])
  const eve = { invokerid: 99, invokername: markup('name'), invokeruid: 'eve' }
  scene.notify('notifytextmessage', { targetmode: 3, msg: markup('chat'), ...eve })
  const paths = () => asked.map(({ path }) => path)
  await soon(() => expect(paths()).toEqual(['/banner']))

  async function load(place: string) {
    await app.page.locator(`${place} .load-image`).click()
    await app.page.waitForFunction(`document.querySelector('${place} .foreign-image')?.naturalWidth === 1`)
  }
  await load('[role=log]')
  await app.page.locator('[role=treeitem] ::-p-text(Gallery)').click()
  await load('.info-views')
  expect(paths()).toEqual(['/banner', '/chat', '/description'])
  for (const { headers } of asked)
    expect(Object.keys(headers).sort()).toEqual([
      'accept',
      'accept-language',
      'connection',
      'host',
      'user-agent',
    ])
})
