import type { ChildProcess } from 'node:child_process'
import { subscribe } from 'node:diagnostics_channel'
import { once } from 'node:events'
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test, vi } from 'vitest'
import type { TestClient } from '../testing/test-client.ts'
import { serverWith } from '../testing/test-server.ts'
import { readPageDescription } from './page-description.ts'
import { NO_SECRETS, offerOf } from './testing/peer.ts'
import { openTestPage } from './testing/test-page.ts'

const SCREEN = { type: 1, ssrc: 1234, broadcast_bitrate_max: 1_000_000 }

/** Ada shares her screen, and Bert watches it. */
async function sharedScreen() {
  const { clients } = await serverWith(['Ada', 'Bert'])
  const [ada, bert] = clients
  await openTestPage(ada)
  await ada.ask('broadcastvideo', SCREEN)
  const [{ bid }] = (await bert.hears('notifybroadcastvideo')) as [{ bid: string }]
  const page = await openTestPage(bert)
  await bert.ask('broadcastvideojoin', { bt: 1, bid })
  const [assigned] = await bert.hears('notifyrtcstreamassignment')
  expect(assigned).toMatchObject({ sclid: String(ada.id), media: '3' })
  const shown = () => page.shown(assigned!.streamid!)
  await soon(() => expect(shown()).toBeGreaterThan(5))
  expect(await ada.hears('notifyrtcstreamassignment')).toEqual([{ streamid: bid, sclid: String(ada.id) }])
  expect(await ada.hears('notifystreamjoined')).toEqual([
    { streamid: bid, clid: String(bert.id), clname: 'Bert' },
  ])
  return { ada, bert, bid, shown }
}

async function listOf(client: TestClient) {
  return (await client.ask('requeststreaminfo')).filter(({ bid }) => bid)
}

test('whoever switches a camera on and off all the time has others told of it now and then', async () => {
  const { clients } = await serverWith(['Ada', 'Bert'])
  const [ada, bert] = clients
  await ada.ask('rtcsessiondescribe', { mode: 'offer', sdp: offerOf(NO_SECRETS, [1234]) })
  for (let count = 0; count < 20; count += 1)
    for (const ssrc of [1234, 0]) await ada.ask('broadcastvideo', { type: 0, ssrc })
  const lists = () => bert.heard.filter(({ name }) => name === 'notifybroadcastvideo')
  await soon(() => expect(lists().at(-1)!.rows[0]!.bid).toBeUndefined())
  // On a busy machine it takes a second or two.
  expect(lists().length).toBeLessThan(20)
  // Her client forgets that she shares when a list comes without her.
  expect(ada.heard.find(({ rows }) => rows[0]!.sclid)!.name).toBe('notifybroadcastvideo')
})

test.each([
  { how: 'stops', leave: (bert: TestClient, bid: string) => bert.ask('broadcastvideoleave', { bt: 1, bid }) },
  { how: 'goes elsewhere', leave: (bert: TestClient) => bert.ask('clientmove', { clid: 0, cid: 4 }) },
  { how: 'begins anew', leave: (bert: TestClient) => bert.ask('rtcsessionreset') },
  { how: 'disconnects', leave: (bert: TestClient) => bert.leave() },
])('Bert sees what Ada shares, and she hears when he $how', async ({ leave }) => {
  const { ada, bert, bid } = await sharedScreen()
  await leave(bert, bid)
  expect(await ada.hears('notifystreamleft')).toEqual([{ streamid: bid, clid: String(bert.id) }])
})

test('a page that connects anew goes on with its broadcast, and viewers need not do anything', async () => {
  const { ada, bert, bid, shown } = await sharedScreen()
  await ada.ask('rtcsessionreset')
  await openTestPage(ada, 5678)
  await ada.ask('broadcastvideo', { ...SCREEN, ssrc: 5678 })
  const before = shown()
  await soon(() => expect(shown()).toBeGreaterThan(before + 5))
  expect(await listOf(bert)).toEqual([{ bid, bt: '1', sclid: String(ada.id) }])

  // One that does not come back has 20 seconds.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await ada.ask('rtcsessionreset')
  vi.advanceTimersByTime(19_000)
  expect(await listOf(bert)).toHaveLength(1)
  vi.advanceTimersByTime(1000)
  expect(await listOf(bert)).toEqual([])
  vi.useRealTimers()
})

test.each([
  { how: 'stops', end: (ada: TestClient) => ada.ask('broadcastvideo', { type: 1, ssrc: 0 }) },
  { how: 'goes elsewhere', end: (ada: TestClient) => ada.ask('clientmove', { clid: 0, cid: 4 }) },
  { how: 'leaves', end: (ada: TestClient) => ada.leave() },
  {
    how: 'may no longer share',
    end: (ada: TestClient) =>
      ada.ask('servergroupaddperm', { sgid: 1, permsid: 'i_video_max_kbps', permvalue: 500 }),
  },
])('the picture ends when Ada $how', async ({ end }) => {
  const { ada, bert } = await sharedScreen()
  await end(ada)
  const released = await bert.hears('notifyrtcstreamassignment')
  expect(released).toMatchObject([{ sclid: '0' }])
  expect(await listOf(bert)).toEqual([])
})

test('people share only what they may, and watch only what is shared around them', async () => {
  const { clients } = await serverWith(['Ada', 'Bert', 'Cara'])
  const [ada, bert, cara] = clients
  const limit = (permsid: string, permvalue: number) =>
    ada.ask('servergroupaddperm', { sgid: 3, permsid, permvalue })
  const share = (row = {}) => bert.ask('broadcastvideo', { ...SCREEN, ...row })

  await expect(share()).rejects.toThrow('5201')
  await openTestPage(bert)
  await expect(share({ ssrc: 99 })).rejects.toThrow('1538')
  await expect(share({ broadcast_bitrate_max: 6_000_001 })).rejects.toThrow('2568')
  await limit('i_video_max_screen_streams', 0)
  await expect(share()).rejects.toThrow('2568')
  await limit('i_video_max_screen_streams', 1)
  await share()
  await limit('i_video_max_streams', 1)
  await expect(share({ type: 0 })).rejects.toThrow('2568')

  const [{ bid }] = (await listOf(cara)) as [{ bid: string }]
  await expect(cara.ask('broadcastvideojoin', { bt: 1, bid })).rejects.toThrow('5201')
  await openTestPage(cara)
  await expect(cara.ask('broadcastvideojoin', { bt: 0, bid })).rejects.toThrow('5200')
  await cara.ask('clientmove', { clid: 0, cid: 4 })
  await expect(cara.ask('broadcastvideojoin', { bt: 1, bid })).rejects.toThrow('5200')

  await limit('b_video_screen', 0)
  await soon(async () => expect(await listOf(bert)).toEqual([]))
  await expect(share()).rejects.toThrow('2568')
})

test('people watch eight pictures at once', async () => {
  const { clients } = await serverWith(['Ada', 'Bert', 'Cara', 'Dora', 'Emil'])
  const [viewer] = clients
  for (const client of clients) {
    await client.ask('rtcsessiondescribe', { mode: 'offer', sdp: offerOf(NO_SECRETS, [1, 2]) })
    for (const type of [0, 1]) await client.ask('broadcastvideo', { type, ssrc: type + 1 })
  }
  const [first, ...others] = (await listOf(viewer)).map(({ bt, bid }) => ({ bt: bt!, bid: bid! }))
  const ninth = others[7]!
  for (const picture of [first!, ...others.slice(0, 7)]) await viewer.ask('broadcastvideojoin', picture)
  await expect(viewer.ask('broadcastvideojoin', ninth)).rejects.toThrow('5202')
  await viewer.ask('broadcastvideoleave', first)
  await viewer.ask('broadcastvideojoin', ninth)
})

test.each([
  { what: 'dies', befall: (relay: ChildProcess) => relay.kill('SIGKILL') },
  { what: 'hangs', befall: (relay: ChildProcess) => process.kill(relay.pid!, 'SIGSTOP') },
])(
  'a relay that $what is followed by another one, and whoever comes back first waits for the picture',
  async ({ befall }) => {
    let relay: ChildProcess | undefined
    subscribe('child_process', (started) => {
      relay = (started as { process: ChildProcess }).process
    })
    const { ada, bert, bid } = await sharedScreen()
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const describe = () => ada.ask('rtcsessiondescribe', { mode: 'offer', sdp: offerOf(NO_SECRETS, []) })
    const ended = once(relay!, 'disconnect')
    befall(relay!)
    const waiting = expect(describe()).rejects.toThrow('5201')
    const time = setInterval(() => relay!.killed || vi.advanceTimersByTime(1000), 20)
    await ended
    clearInterval(time)
    await waiting
    await expect(describe()).rejects.toThrow('5201')
    // Pages take their time to notice.
    vi.advanceTimersByTime(25_000)
    vi.useRealTimers()

    for (const client of [ada, bert]) await client.ask('rtcsessionreset')
    const page = await openTestPage(bert)
    await bert.ask('broadcastvideojoin', { bt: 1, bid })
    await openTestPage(ada)
    await ada.ask('broadcastvideo', SCREEN)
    const [assigned] = await bert.hears('notifyrtcstreamassignment')
    await soon(() => expect(page.shown(assigned!.streamid!)).toBeGreaterThan(5))
  },
)

test.each([
  { what: 'nothing', sdp: '' },
  { what: 'a text without end', sdp: 'a='.repeat(60_000) },
  { what: 'sections without names', sdp: 'm=video 9 UDP/TLS/RTP/SAVPF 120\n'.repeat(30) },
])('$what is no description of a page', async ({ sdp }) => {
  const { clients } = await serverWith(['Eve'])
  await expect(clients[0].ask('rtcsessiondescribe', { mode: 'offer', sdp })).rejects.toThrow('1538')
})

test('a long word in a description holds up nobody', () => {
  const since = performance.now()
  expect(readPageDescription(`a=${'a'.repeat(99_000)}\rx`)).toBeUndefined()
  expect(performance.now() - since).toBeLessThan(1000)
})
