import { copyFile, readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { openDatabase } from '@brondal/serving/records/database.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { uniqueId } from '../login/identity.ts'
import { startVoiceServer } from '../server.ts'
import { connectTestClient, databaseIdOf, newIdentity, type TestClient } from '../testing/test-client.ts'
import { serverWith, startKillableServer, temporaryFolder, whenSaved } from '../testing/test-server.ts'
import { openWay } from '../testing/way.ts'
import { ServerGroup } from '../world/default-groups.ts'
import { keepSaving } from './saving.ts'

const channelsOf = async (client: TestClient) =>
  (await client.ask('channellist')).map(({ channel_name }) => channel_name)

test('a server with a folder finds everything as it was', async () => {
  const folder = await temporaryFolder()
  const [owner, enemy] = [newIdentity(), newIdentity()]
  const before = await startVoiceServer({ folder, password: 'open sesame' })
  const enter = { init: { client_server_password: 'open sesame' } }
  const ada = await connectTestClient(before.port, 'Ada', { identity: owner, ...enter })
  const eve = await connectTestClient(before.port, 'Eve', { identity: enemy, ...enter })
  await ada.ask('channelcreate', { channel_name: 'Attic', channel_flag_permanent: 1, channel_order: 2 })
  await ada.ask('channelcreate', { channel_name: 'Tent' })
  await ada.ask('channelcreate', { channel_name: 'Barn' })
  const { client_channel_id: cpid } = (await ada.ask('whoami'))[0]!
  await ada.ask('channelcreate', { channel_name: 'Loft', cpid: cpid!, channel_flag_permanent: 1 })
  await ada.ask('sendtextmessage', { targetmode: 3, target: 0, msg: 'hello' })
  await ada.ask('banclient', { clid: eve.id, time: 0 })
  await before.close()

  const after = await startVoiceServer({ folder })
  await expect(connectTestClient(after.port, 'Eve', { identity: enemy, ...enter })).rejects.toThrow('3329')
  const bob = await connectTestClient(after.port, 'Bob', enter)
  await expect(bob.ask('channeldelete', { cid: 2 })).rejects.toThrow()
  const back = await connectTestClient(after.port, 'Ada', { identity: owner, ...enter })
  await back.ask('serveredit', { virtualserver_name: 'Still mine' })
  const names = await channelsOf(back)
  expect(names.slice(0, 3)).toEqual(['[cspacer0]Welcome', 'Lobby', 'Attic'])
  expect(names).toEqual(expect.arrayContaining(['Barn', 'Loft']))
  expect(names).not.toContain('Tent')
  expect(await back.ask('conversationhistory', { cid: 0 })).toMatchObject([
    { msg: 'hello', sender_name: 'Ada' },
  ])
  await after.close()
  const database = openDatabase(join(folder, 'server.db'), vi.fn())
  database.close()
  const text = database.rows.map((row) => row.text).join('\n')
  expect(text).not.toContain('open sesame')
  // Of the tent nothing is left that would keep the server from forgetting its maker.
  expect(text).toContain('"channelGroups":{"map":[[13,1],[15,1],[16,1]]}')
})

test('what was said to a dead line alone waits for its owner, also when the server ends', async () => {
  const folder = await temporaryFolder()
  const [sleeper, reader] = [newIdentity(), newIdentity()]
  const before = await startVoiceServer({ folder })
  const [way, slowWay] = [await openWay(before.port), await openWay(before.port)]
  const cara = await connectTestClient(way.port, 'Cara', { identity: sleeper })
  const ada = await connectTestClient(slowWay.port, 'Ada', { identity: reader })
  const bob = await connectTestClient(before.port, 'Bob')
  way.die()
  slowWay.holdBack()
  const msg = 'See you at eight'
  for (const { id } of [cara, ada, ada]) await bob.ask('sendtextmessage', { targetmode: 1, target: id, msg })
  const ended = before.close()
  slowWay.goOn()
  await ended

  const after = await startVoiceServer({ folder })
  onTestFinished(() => after.close())
  const lettersOf = async (identity: typeof sleeper) =>
    (await connectTestClient(after.port, 'Back', { identity })).ask('messagelist')
  expect(await lettersOf(sleeper)).toMatchObject([{ subject: msg }])
  await expect(lettersOf(reader)).rejects.toThrow('1281')
})

test('what is saved outlasts a kill, and is in a copy of the database', async () => {
  const [folder, backup] = [await temporaryFolder(), await temporaryFolder()]
  const identity = newIdentity()
  const killed = await startKillableServer(folder)
  const ada = await connectTestClient(killed.port, 'Ada', { identity })
  const bob = await connectTestClient(killed.port, 'Bob')
  const member = { sgid: 2, cldbid: await databaseIdOf(bob) }
  await ada.ask('servergroupaddclient', member)
  await delay(1000)
  await ada.ask('servergroupdelclient', member)
  await ada.ask('servergroupaddperm', { sgid: 3, permsid: 'i_client_talk_power', permvalue: 7 })
  await ada.ask('channelcreate', { channel_name: 'Attic', channel_flag_permanent: 1 })
  await ada.ask('channeledit', { cid: 2, channel_topic: 'Tea' })
  await ada.ask('banadd', { uid: 'Eve', time: 0 })
  await whenSaved(folder, '"Eve"')
  await copyFile(join(folder, 'server.db'), join(backup, 'server.db'))
  await killed.kill()

  for (const kept of [folder, backup]) {
    const server = await startVoiceServer({ folder: kept })
    const back = await connectTestClient(server.port, 'Ada', { identity })
    await expect(back.ask('servergroupclientlist', { sgid: 2 })).rejects.toThrow('1281')
    expect(await back.ask('servergrouppermlist', { sgid: 3 })).toContainEqual(
      expect.objectContaining({ permsid: 'i_client_talk_power', permvalue: '7' }),
    )
    expect(await back.ask('channellist')).toMatchObject(
      expect.arrayContaining([
        expect.objectContaining({ channel_name: 'Attic' }),
        expect.objectContaining({ channel_topic: 'Tea' }),
      ]),
    )
    expect(await back.ask('banlist')).toMatchObject([{ uid: 'Eve' }])
    await server.close()
  }
})

/** As the first servers wrote it, which knew less of everything. */
async function leaveOldFile(folder: string, ada: string, files: object[] = []): Promise<string> {
  const nothing = { passwordHash: '', permissions: { map: [] }, messages: [] }
  const attic = { channel_name: 'Attic', channel_flag_permanent: '1', channel_flag_default: '1' }
  const allowed = [
    'b_client_ban_list',
    'b_virtualserver_servergroup_create',
    'b_channel_modify_name',
    'i_ft_file_browse_power',
  ]
  const permissions = { map: allowed.map((name) => [name, { value: 1, negated: false, skip: false }]) }
  const old = JSON.stringify({
    properties: { virtualserver_name: 'Home' },
    passwordHash: '',
    serverGroups: { map: [1, 3].map((id) => [id, { id, name: `Group ${id}`, permissions }]) },
    people: { map: [[ada, { databaseId: 1, uid: ada, nickname: 'Ada', serverGroups: { set: [1] } }]] },
    bans: [{ id: 1, uid: 'Eve', reason: '', invokerName: 'Ada', until: Number.MAX_SAFE_INTEGER }],
    root: {
      id: 0,
      properties: {},
      ...nothing,
      children: [{ id: 7, properties: attic, ...nothing, children: [] }],
    },
    files,
    lastIds: { channel: 7, client: 1, person: 1, ban: 1 },
  })
  await writeFile(join(folder, 'server.json'), old)
  return old
}

test('the file of a former server is taken over once, and stays', async () => {
  const folder = await temporaryFolder()
  const identity = newIdentity()
  const old = await leaveOldFile(folder, uniqueId(identity.publicKeyText))
  const log = vi.fn()
  const first = await startVoiceServer({ folder, log })
  expect(log).toHaveBeenCalledWith(expect.stringContaining('takes over from server.json'))
  const ada = await connectTestClient(first.port, 'Ada', { identity })
  expect(await channelsOf(ada)).toEqual(['Attic'])
  expect(await ada.ask('banlist')).toMatchObject([{ uid: 'Eve' }])
  await ada.ask('servergroupadd', { name: 'New', type: 1 })
  // Everybody may show pictures, which there were none of.
  const bob = await connectTestClient(first.port, 'Bob')
  expect(await bob.ask('permget', { permsid: 'i_video_max_kbps' })).toMatchObject([{ permvalue: '6000' }])
  await ada.ask('channeledit', { cid: 7, channel_name: 'Cellar' })
  await first.close()

  const second = await startVoiceServer({ folder })
  expect(await channelsOf(await connectTestClient(second.port, 'Bob'))).toEqual(['Cellar'])
  await second.close()
  expect(await readFile(join(folder, 'server.json'), 'utf8')).toBe(old)
})

test('a list that is longer than a connection has room for arrives whole', async () => {
  const folder = await temporaryFolder()
  const newFolder = (channelId: number, path: string) => ({
    channelId,
    path,
    isFolder: true,
    size: 0,
    changedAt: 0,
  })
  const long = Array.from({ length: 3000 }, (_, count) => newFolder(7, `/${count}${'|'.repeat(3000)}`))
  await leaveOldFile(folder, 'Ada', [newFolder(0, '/icons'), newFolder(0, '/avatars'), ...long])
  const server = await startVoiceServer({ folder, log: vi.fn() })
  const ada = await connectTestClient(server.port, 'Ada')
  // And a last row that ends the list.
  expect(await ada.ask('ftgetfilelist', { cid: 7, path: '/' })).toHaveLength(3001)
  await server.close()
})

test.each([
  { damage: 'a piece of it is overwritten', spoil: (whole: Buffer) => whole.fill(0xaa, 5000, 20_000) },
  { damage: 'it ends too early', spoil: (whole: Buffer) => whole.subarray(0, 10_000) },
  { damage: 'it is empty', spoil: () => Buffer.alloc(0) },
])('a server whose database is damaged goes on with the copy, and says so: $damage', async ({ spoil }) => {
  const folder = await temporaryFolder()
  const identity = newIdentity()
  const database = join(folder, 'server.db')
  const before = await startVoiceServer({ folder, name: 'Home' })
  await connectTestClient(before.port, 'Ada', { identity })
  await before.close()
  await writeFile(database, spoil(await readFile(database)))

  const log = vi.fn()
  const after = await startVoiceServer({ folder, log })
  expect(after.hasAdministrator()).toBe(true)
  await after.close()
  expect(log.mock.calls.flat().join('\n')).toMatch(/damaged.*goes on as it was/s)
  expect((await readdir(folder)).some((name) => name.startsWith('server-damaged'))).toBe(true)
})

test('a server does not begin anew where all is damaged, nor where another one is', async () => {
  const [folder, damaged] = [await temporaryFolder(), await temporaryFolder()]
  await writeFile(join(damaged, 'server.db'), 'no database, but longer than the head of one'.repeat(9))
  await expect(startVoiceServer({ folder: damaged })).rejects.toThrow('is damaged, and there is no copy')
  await copyFile(join(damaged, 'server.db'), join(damaged, 'server-copy.db'))
  await expect(startVoiceServer({ folder: damaged })).rejects.toThrow(
    `${join(damaged, 'server.db')} is damaged`,
  )
  expect(await readFile(join(damaged, 'server.db'), 'utf8')).toContain('no database')

  const server = await startVoiceServer({ folder })
  await expect(startVoiceServer({ folder })).rejects.toThrow('Another server has the folder')
  await server.close()
})

test('what a full disk refuses is told once, and saved when there is room', async () => {
  const row = { number: 1, part: 'people', text: '{}' }
  const news = [[row], []]
  const log = vi.fn()
  const clearAway = vi.fn(async () => {})
  const write = vi.fn(async () => {})
  for (const _ of news) write.mockRejectedValueOnce(new Error('database or disk is full'))
  const stop = keepSaving(() => ({ rows: news.shift() ?? [], clearAway }), write, log)
  await soon(() => expect(log).toHaveBeenCalledTimes(2))
  expect(write.mock.calls).toEqual([[[row]], [[row]], [[row]]])
  expect(log.mock.calls[0]![0]).toContain('disk is full')
  expect(clearAway.mock.calls.length).toBeGreaterThan(1)
  await stop()
  expect(write).toHaveBeenCalledTimes(3)
})

test('administrators read that nothing is saved any more, once, whenever they come', async () => {
  const folder = await temporaryFolder()
  const { server, clients } = await serverWith(['Ada', 'Eve'], { folder, log: vi.fn() })
  const unsavable = 1n as unknown as string
  server.scene.addChannels([{ name: 'Attic', properties: { channel_topic: unsavable } }])
  await clients[0].hears('notifyclientpoke')
  await delay(1000)
  const pokes = clients.map(({ heard }) => heard.filter(({ name }) => name === 'notifyclientpoke').length)
  expect(pokes).toEqual([1, 0])
  const [ada, eve] = clients
  await ada.ask('servergroupaddclient', { sgid: ServerGroup.admin, cldbid: await databaseIdOf(eve) })
  await eve.hears('notifyclientpoke')
})
