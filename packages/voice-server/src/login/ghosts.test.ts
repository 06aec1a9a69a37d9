import { setTimeout as delay } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { connectTestClient, newIdentity, type TestClient } from '../testing/test-client.ts'
import { serverWith } from '../testing/test-server.ts'
import { openWay } from '../testing/way.ts'

const identity = newIdentity()
const HOME = { hwid: 'home' }

test.each([
  { when: 'from the same program', init: HOME, withinMs: 2000 },
  { when: 'from another device', init: { hwid: 'phone' }, withinMs: 10_000 },
])('whoever comes back $when before the server knows takes their own place', async ({ init, withinMs }) => {
  // While this computer stands still, no time passes.
  vi.useFakeTimers({ toFake: ['performance'], shouldAdvanceTime: true, advanceTimeDelta: 1 })
  onTestFinished(() => void vi.useRealTimers())
  const { server, clients } = await serverWith(['Bert'], { maxClients: 2 })
  const [bert] = clients
  const way = await openWay(server.port)
  const ada = await connectTestClient(way.port, 'Ada', { identity, init: HOME })
  // It lasts only while somebody is there, and only Bert could let her in again.
  await bert.ask('channelcreate', { channel_name: 'Den', channel_password: 'secret' })
  const [{ client_channel_id: cid } = {}] = await bert.ask('whoami')
  await bert.ask('clientmove', { clid: ada.id, cid: cid! })
  await bert.ask('clientedit', { clid: ada.id, client_is_talker: 1 })
  await bert.ask('clientmove', { clid: bert.id, cid: 1 })
  // Administrators may come beyond the last place.
  await bert.ask('serveredit', { virtualserver_maxclients: 1 })

  way.die()
  const startedAt = performance.now()
  const back = await connectTestClient(server.port, 'Ada', {
    identity,
    init: { ...init, client_default_channel: `/${cid}` },
  })
  expect(performance.now() - startedAt).toBeLessThan(withinMs)
  expect(await back.ask('whoami')).toMatchObject([{ client_nickname: 'Ada', client_channel_id: cid }])
  expect((await back.ask('clientinfo', { clid: back.id }))[0]).toMatchObject({ client_is_talker: '1' })
})

test('what a lost line brings late is no sign of life', async () => {
  const { server } = await serverWith([])
  const way = await openWay(server.port)
  const ada = await connectTestClient(way.port, 'Ada', { identity, init: HOME })
  way.die()
  ada.ask('whoami').catch(() => {})
  const coming = connectTestClient(server.port, 'Ada', { identity, init: HOME })
  await delay(200)
  way.comeLate()
  await delay(50)
  way.end()
  expect(await (await coming).ask('whoami')).toMatchObject([{ client_nickname: 'Ada' }])
})

test('who comes back hears once what was said and done to them meanwhile', async () => {
  const { server, clients } = await serverWith(['Bert'])
  const [bert] = clients
  const [cid] = server.scene.addChannels([{ name: 'Den' }]) as [number]
  const way = await openWay(server.port)
  const ada = await connectTestClient(way.port, 'Ada', { identity, init: HOME })
  const write = (msg: string) => bert.ask('sendtextmessage', { targetmode: 1, target: ada.id, msg })
  await write('hello')
  await ada.ask('whoami')
  // Once this is answered, the server knows that her program has read the greeting.
  await ada.ask('whoami')

  way.die()
  await write('still there?')
  await bert.ask('clientpoke', { clid: ada.id, msg: 'wake up' })
  await bert.ask('clientmove', { clid: ada.id, cid })
  const back = await connectTestClient(server.port, 'Ada', { identity, init: HOME })
  await back.ask('whoami')
  const told = back.heard.filter(({ name }) => /textmessage|poke|clientmoved/.test(name))
  expect(told.map(({ rows }) => rows[0])).toMatchObject([
    { msg: 'still there?', target: `${back.id}` },
    { msg: 'wake up' },
    { clid: `${back.id}`, ctid: `${cid}`, invokername: 'Bert' },
  ])
})

test('what was said to somebody waits as messages, until they are back soon after the server has lost them', async () => {
  const { server, clients } = await serverWith(['Bert'])
  const [bert] = clients
  const way = await openWay(server.port)
  const phone = await connectTestClient(server.port, 'Ada', { identity, init: { hwid: 'phone' } })
  const ada = await connectTestClient(way.port, 'Ada', { identity, init: HOME })
  way.die()
  await bert.ask('clientpoke', { clid: ada.id, msg: '' })
  await bert.ask('sendtextmessage', { targetmode: 1, target: ada.id, msg: 'still there?' })
  way.end()
  const findMessages = async () => {
    const messages = await phone.ask('messagelist')
    expect(messages.map(({ subject }) => subject)).toEqual(['Poke', 'still there?'])
  }
  await vi.waitFor(findMessages, { timeout: 5000 })

  const back = await connectTestClient(server.port, 'Ada', { identity, init: HOME })
  await expect(back.ask('messagelist')).rejects.toThrow('1281')
  const told = back.heard.filter(({ name }) => /textmessage|poke/.test(name))
  expect(told.map(({ rows }) => rows[0]!.msg)).toEqual(['', 'still there?'])
})

test('whoever is thrown out hears once why, however long their line is dead, and may come back then', async () => {
  const { server, clients } = await serverWith(['Bert'])
  const [bert] = clients
  const way = await openWay(server.port)
  const enter = (port: number) => connectTestClient(port, 'Ada', { identity, init: HOME })
  const kick = ({ id }: TestClient) =>
    bert.ask('clientkick', { clid: id, reasonid: 5, reasonmsg: 'too loud' })
  const hearsWhy = async (ada: TestClient) => {
    const why = { clid: `${ada.id}`, reasonid: '5', reasonmsg: 'too loud', invokername: 'Bert' }
    expect(await ada.hears('notifyclientleftview')).toMatchObject([why])
  }

  const slow = await enter(way.port)
  way.holdBack()
  await kick(slow)
  await delay(3000)
  way.goOn()
  await hearsWhy(slow)
  await slow.ended

  const lost = await enter(way.port)
  way.die()
  await kick(lost)
  // Their program gives up, which is no sign that it has read anything.
  way.end()
  const back = await enter(server.port)
  await hearsWhy(back)
  await back.leave()

  const again = await enter(server.port)
  await again.ask('whoami')
  // Nobody has seen them come only to hear it.
  const entered = bert.heard.filter(({ name }) => name === 'notifycliententerview')
  expect(entered.slice(1).map(({ rows }) => rows[0]!.clid)).toEqual(
    [slow, lost, again].map(({ id }) => `${id}`),
  )
})

test('two programs of one person both stay, and nobody takes the place of somebody else', async () => {
  const { server, clients } = await serverWith(['Bert'])
  const [bert] = clients
  const way = await openWay(server.port)
  await connectTestClient(way.port, 'Eve', { init: HOME })
  way.die()
  for (const name of ['Ada', 'Ada', 'Eve'])
    await connectTestClient(server.port, name, { identity, init: HOME })
  const names = (await bert.ask('clientlist')).map((row) => row.client_nickname)
  expect(names.toSorted()).toEqual(['Ada', 'Ada1', 'Bert', 'Eve', 'Eve1'])
})
