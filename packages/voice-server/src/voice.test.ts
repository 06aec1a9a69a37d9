import { setTimeout as delay } from 'node:timers/promises'
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test } from 'vitest'
import { connectTestClient, type TestClient } from './testing/test-client.ts'
import { serverWith } from './testing/test-server.ts'
import { openWay } from './testing/way.ts'

const OPUS = 4
const say = (client: TestClient, text: string, whisper = false) =>
  client.connection.send_voice_data(Buffer.from(text), OPUS, whisper)
const heardBy = (client: TestClient) => [
  ...new Set(client.voices.map(({ clientId, codec, text }) => `${clientId} ${codec} ${text}`)),
]

/** On a busy machine a frame can get lost, so it is said until all of them have heard it. */
async function sayUntilHeard(speaker: TestClient, text: string, listeners: TestClient[], whisper = false) {
  await soon(() => {
    say(speaker, text, whisper)
    for (const listener of listeners) expect(heardBy(listener)).toContain(`${speaker.id} ${OPUS} ${text}`)
  })
}

test('voice goes to the own channel, whispers to their targets', async () => {
  const { server, clients } = await serverWith(['Ada', 'Bob', 'Eve', 'Dan'])
  const [ada, bob, eve, dan] = clients
  const [attic, stage] = server.scene.addChannels([
    { name: 'Attic' },
    { name: 'Stage', properties: { channel_needed_talk_power: '20' } },
  ]) as [number, number]
  for (const client of [eve, dan]) await client.ask('clientmove', { clid: client.id, cid: attic })

  await sayUntilHeard(bob, 'hello', [ada])
  const whisperTo = (clientIds: number[], channelIds: number[]) =>
    bob.connection._voice_connection?.set_whisper_list?.(clientIds, channelIds)
  whisperTo([eve.id], [])
  await sayUntilHeard(bob, 'psst', [eve], true)
  whisperTo([ada.id, eve.id], [attic])
  await sayUntilHeard(bob, 'all of you', [ada, eve, dan], true)
  expect(heardBy(dan)).toEqual(['2 4 all of you'])
  expect(heardBy(ada)).toEqual(['2 4 hello', '2 4 all of you'])
  expect(heardBy(eve)).toEqual(['2 4 psst', '2 4 all of you'])
  expect(heardBy(bob)).toEqual([])

  whisperTo([999], [stage])
  say(bob, 'anybody?', true)
  expect((await bob.hears('error'))[0]).toMatchObject({ id: '1804' })

  for (const client of [ada, bob]) await client.ask('clientmove', { clid: client.id, cid: stage })
  say(bob, 'without the floor')
  whisperTo([ada.id], [])
  await sayUntilHeard(bob, 'may I?', [ada], true)
  await ada.ask('clientedit', { clid: bob.id, client_is_talker: 1 })
  await sayUntilHeard(bob, 'with the floor', [ada])
  expect(heardBy(ada)).not.toContain('2 4 without the floor')
})

test.each(['i_channel_needed_view_power', 'i_channel_needed_subscribe_power'])(
  'strangers behind %s whisper to those who could see them, and to nobody else',
  async (permsid) => {
    const { clients } = await serverWith(['Ada', 'Bob', 'Eve'])
    const [ada, bob, eve] = clients
    const hidden = { permsid, permvalue: 1, permnegated: 0, permskip: 0 }
    bob.connection.send_command('channelcreate', [{ channel_name: 'Cellar' }, hidden], [])
    await bob.hears('notifyclientmoved')
    bob.connection._voice_connection?.set_whisper_list?.([ada.id, eve.id], [])
    await sayUntilHeard(bob, 'boo', [ada], true)
    expect(heardBy(eve)).toEqual([])
    const [{ cid } = {}] = (await ada.ask('channellist')).filter((row) => row.channel_name === 'Cellar')
    await ada.ask('clientmove', { clid: eve.id, cid: cid! })
    await sayUntilHeard(bob, 'you here', [eve], true)
  },
)

test('whoever is moved by others is heard there as soon as they can know', async () => {
  const { server, clients } = await serverWith(['Ada', 'Bob'])
  const [ada, bob] = clients
  const way = await openWay(server.port)
  const eve = await connectTestClient(way.port, 'Eve')
  const [attic] = server.scene.addChannels([{ name: 'Attic' }]) as [number]
  await bob.ask('clientmove', { clid: bob.id, cid: attic })
  await sayUntilHeard(eve, 'hello', [ada])
  way.holdBack()
  await ada.ask('clientmove', { clid: eve.id, cid: attic })
  say(eve, 'still among us?')
  // By then the server has had it for long.
  await delay(300)
  way.goOn()
  await sayUntilHeard(eve, 'where am I?', [bob])
  expect(heardBy(bob)).toEqual([`${eve.id} ${OPUS} where am I?`])
})

test('whoever never answers is waited for once, however often they are moved', async () => {
  const { server, clients } = await serverWith(['Ada'])
  const [ada] = clients
  const way = await openWay(server.port)
  const eve = await connectTestClient(way.port, 'Eve')
  const rooms = server.scene.addChannels([{ name: 'Attic' }, { name: 'Cellar' }])
  const timers = () => process.getActiveResourcesInfo().filter((name) => name === 'Timeout').length
  way.holdBack()
  const before = timers()
  for (let move = 0; move < 40; move += 1)
    await ada.ask('clientmove', { clid: eve.id, cid: rooms[move % 2]! })
  await soon(() => expect(timers()).toBeLessThan(before + 20))
})

test('nobody gets voice while their speakers are off', async () => {
  const { clients } = await serverWith(['Ada', 'Bob', 'Eve'])
  const [ada, bob, eve] = clients
  await ada.ask('clientupdate', { client_output_muted: 1 })
  await sayUntilHeard(bob, 'not for Ada', [eve])
  await ada.ask('clientupdate', { client_output_muted: 0 })
  await sayUntilHeard(bob, 'hello', [ada])
  expect(heardBy(ada)).toEqual(['2 4 hello'])
})

test('whoever floods is heard as often as one person can speak', async () => {
  const { clients } = await serverWith(['Ada', 'Bob', 'Eve'])
  const [ada, bob, eve] = clients
  const soFar = (client: TestClient) => ada.voices.filter(({ clientId }) => clientId === client.id)
  // Some codecs make a frame every 10 ms, and what waited for the network comes at once.
  for (let count = 0; count < 100; count += 1) say(bob, `${count}`)
  await soon(() => expect(soFar(bob)).toHaveLength(100))
  const since = performance.now()
  for (let count = 0; count < 1000; count += 1) say(eve, 'x'.repeat(count % 2 ? 4 : 4000), count % 3 === 0)
  await eve.ask('whoami')
  await ada.ask('whoami')
  const seconds = 1 + (performance.now() - since) / 1000
  expect(soFar(eve).length).toBeLessThan(150 * seconds)
  expect(soFar(eve).reduce((sum, { text }) => sum + text.length, 0)).toBeLessThan(40_000 * seconds)
})

test('voice does not wait behind a long list', async () => {
  const { server, clients } = await serverWith(['Ada', 'Bob'])
  const [ada, bob] = clients
  server.scene.addClients(Array.from({ length: 5000 }, (_, number) => ({ nickname: `Guest ${number}` })))
  const remember = ada.connection.callback_command
  let lists = 0
  let listed = 0
  let listedBeforeVoice = 0
  ada.connection.callback_command = (name, rows) => {
    if (name === 'clientlist') {
      if (listed === 0) say(bob, `${lists}`)
      listed += [rows].flat().length
    }
    remember(name, rows)
  }
  ada.connection.callback_voice_data = (bytes) => {
    if (Buffer.from(bytes).toString() === `${lists}`) listedBeforeVoice = listed
  }
  // On a busy machine a frame can get lost or come late, so it is said with each list until it is heard in time.
  await soon(async () => {
    lists += 1
    listed = 0
    listedBeforeVoice = 0
    await ada.ask('clientlist')
    expect(listed).toBe(5002)
    expect(listedBeforeVoice).toBeGreaterThan(0)
    expect(listedBeforeVoice).toBeLessThan(2500)
  })
})
