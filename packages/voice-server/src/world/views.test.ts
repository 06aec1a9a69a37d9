import { expect, test } from 'vitest'
import type { TestClient } from '../testing/test-client.ts'
import { serverWith } from '../testing/test-server.ts'

/** What a client has heard about people and channels since the last look, in short. */
async function news(client: TestClient): Promise<string[]> {
  await client.ask('whoami')
  const about = client.heard
    .splice(0)
    .filter(({ name }) => /^notify(client(enter|left|moved)|channel(show|hide))/.test(name))
  return about.flatMap(({ name, rows }) =>
    rows.map(
      ({ clid, cid, cfid, ctid }) => `${name.slice(6)} ${clid ?? cid}${ctid ? ` ${cfid}>${ctid}` : ''}`,
    ),
  )
}

test('people hear of others where they look, and never lose sight of their own channel', async () => {
  const { server, clients } = await serverWith(['Ada', 'Bob', 'Eve'])
  const [ada, bob, eve] = clients
  const [one, two] = server.scene.addChannels([{ name: 'One' }, { name: 'Two' }]) as [number, number]
  const lobby = 2
  await ada.ask('channelsubscribeall')
  await bob.ask('clientmove', { clid: bob.id, cid: one })
  for (const client of clients) await news(client)

  await eve.ask('clientmove', { clid: eve.id, cid: one })
  expect(await news(ada), 'sees both channels').toEqual([`clientmoved 3 ${lobby}>${one}`])
  expect(await news(bob), 'finds Eve').toEqual([`cliententerview 3 ${lobby}>${one}`])
  expect(await news(eve), 'finds Bob and loses Ada').toEqual([
    `clientmoved 3 ${lobby}>${one}`,
    `cliententerview 2 0>${one}`,
    `clientleftview 1 ${lobby}>0`,
  ])

  await eve.ask('clientmove', { clid: eve.id, cid: two })
  expect(await news(bob), 'loses Eve').toEqual([`clientleftview 3 ${one}>${two}`])

  await ada.ask('channelunsubscribeall')
  await news(ada)
  await eve.leave()
  expect(await news(ada), 'does not look any more').toEqual([])
})

test('a new channel is watched by those who watch all', async () => {
  const { server, clients } = await serverWith(['Ada'])
  await clients[0].ask('channelsubscribeall')
  await news(clients[0])
  const [attic] = server.scene.addChannels([{ name: 'Attic' }])
  server.scene.addClients([{ nickname: 'Bob', channelId: attic }])
  expect(await news(clients[0])).toEqual([`cliententerview 2 0>${attic}`])
})

test('a channel that asks for more view power disappears with its people, for those who lack it', async () => {
  const { server, clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  const [first, secret, last] = server.scene.addChannels([
    { name: '1' },
    { name: '2' },
    { name: '3' },
  ]) as number[]
  await eve.ask('channelsubscribeall')
  await news(eve)
  const power = { cid: secret!, permsid: 'i_channel_needed_view_power' }
  await ada.ask('channeladdperm', { ...power, permvalue: 50 })
  expect(await news(eve)).toEqual([`channelhide ${secret}`])

  server.scene.addClients([{ nickname: 'Bob', channelId: secret }])
  expect(await news(eve)).toEqual([])
  const listed = await eve.ask('channellist')
  expect(listed.find(({ cid }) => cid === String(last))).toMatchObject({ channel_order: String(first) })
  expect((await eve.ask('clientlist')).map(({ client_nickname }) => client_nickname)).toEqual(['Ada', 'Eve'])
  await expect(eve.ask('channelinfo', { cid: secret! })).rejects.toThrow('5300')
  for (const question of ['clientinfo', 'getconnectioninfo'])
    await expect(eve.ask(question, { clid: 3 })).rejects.toThrow('512')

  await ada.ask('channeldelperm', power)
  expect(await news(eve)).toEqual([`channelshow ${secret}`, `cliententerview 3 0>${secret}`])
})
