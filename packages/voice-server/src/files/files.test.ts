import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { copyFile, readdir, rename, rm } from 'node:fs/promises'
import { connect } from 'node:net'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { setTimeout as delay } from 'node:timers/promises'
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test, vi } from 'vitest'
import { startVoiceServer } from '../server.ts'
import { connectTestClient, databaseIdOf, newIdentity, type TestClient } from '../testing/test-client.ts'
import { serverWith, startKillableServer, temporaryFolder, whenSaved } from '../testing/test-server.ts'
import { createFileStore, type FileStore } from './store.ts'
import { memoryVault } from './vault.ts'

const LOBBY = 2
const longPath = (name: string) => `/${name}`.padEnd(1000, 'x')

async function startUpload(client: TestClient, name: string, size: number, row = {}) {
  const upload = { cid: LOBBY, path: '/', name, size, overwrite: 1, ...row }
  // The server may have told other things before it answers.
  return (await client.ask('ftinitupload', upload)).at(-1)!
}

/** Sends the bytes and resolves once the server has closed the connection in good order. */
function send({ port, ftkey }: Record<string, string>, data: Buffer): Promise<void> {
  return new Promise((resolve, reject) => {
    const socket = connect({ port: Number(port), host: '127.0.0.1', allowHalfOpen: true })
    socket.on('error', reject).on('end', resolve).resume()
    socket.write(ftkey!)
    socket.end(data)
  })
}

async function download(client: TestClient, name: string, row = {}): Promise<Buffer> {
  const start = (await client.ask('ftinitdownload', { cid: LOBBY, path: '/', name, ...row })).at(-1)!
  const socket = connect({ port: Number(start.port), host: '127.0.0.1' })
  socket.write(start.ftkey!)
  const data = Buffer.concat(await socket.toArray())
  expect(data).toHaveLength(Number(start.size))
  return data
}

/** By which others ask for it. */
async function avatarOf(client: TestClient): Promise<string> {
  const letters = Buffer.from((await client.ask('whoami'))[0]!.client_unique_identifier!, 'base64')
    .toString('hex')
    .replace(/./g, (digit) => 'abcdefghijklmnop'[Number.parseInt(digit, 16)]!)
  return `/avatar_${letters}`
}

const listed = async (client: TestClient, path = '/', cid = LOBBY) =>
  (await client.ask('ftgetfilelist', { cid, path })).flatMap(({ name, size }) =>
    name ? `${name} ${size}` : [],
  )

test.each(['in memory', 'in a folder'])('a file goes up and comes down intact, kept %s', async (where) => {
  const folder = where === 'in a folder' ? await temporaryFolder() : undefined
  const { clients } = await serverWith(['Ada', 'Bob'], { folder })
  const data = randomBytes(3_000_000)
  await send(await startUpload(clients[0], 'noise & more.bin', data.length), data)
  expect(await listed(clients[1])).toEqual(['noise & more.bin 3000000'])
  expect((await download(clients[1], 'noise & more.bin')).equals(data)).toBe(true)
})

test('half a file never takes the place of a whole one', async () => {
  const { server, clients } = await serverWith(['Ada'])
  const [ada] = clients
  await send(await startUpload(ada, 'letter', 5), Buffer.from('whole'))
  await expect(send(await startUpload(ada, 'letter', 9), Buffer.from('half'))).rejects.toThrow('ECONNRESET')
  await expect(send(await startUpload(ada, 'letter', 2), Buffer.from('too long'))).rejects.toThrow(
    'ECONNRESET',
  )
  const start = await startUpload(ada, 'letter', 1000)
  const cut = send(start, Buffer.alloc(0))
  server.scene.cutTransfers()
  await expect(cut).rejects.toThrow('ECONNRESET')
  expect(String(await download(ada, 'letter'))).toBe('whole')
  await expect(send({ ...start }, Buffer.from('again'))).rejects.toThrow('ECONNRESET')
})

test('room belongs to files that have come, not to those that were announced', async () => {
  const { clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  await ada.ask('servergroupaddclient', { sgid: 1, cldbid: await databaseIdOf(eve) })
  const film = Buffer.alloc(40_000_000)
  await expect(startUpload(eve, 'world', 70_000_000)).rejects.toThrow('2055')
  const announced = await startUpload(eve, 'film', film.length)
  await send(await startUpload(ada, 'film of Ada', film.length), film)
  await expect(send(announced, film)).rejects.toThrow()
  await expect(startUpload(eve, 'film', film.length)).rejects.toThrow('2055')
  await ada.ask('ftdeletefile', { cid: LOBBY, path: '/', name: 'film of Ada' })
  await send(await startUpload(eve, 'film', film.length), film)
  expect(await listed(ada)).toEqual(['film 40000000'])
})

test('an announced file takes no more memory for a long line', async () => {
  setFlagsFromString('--expose-gc')
  const collectGarbage: () => void = runInNewContext('gc')
  const { clients } = await serverWith(['Ada'])
  const announce = async (times: number) => {
    for (let number = 0; number < times; number += 1)
      await startUpload(clients[0], `${number}`, 1, { unread: 'x'.repeat(200_000) })
    collectGarbage()
    return process.memoryUsage().heapUsed
  }
  const before = await announce(5)
  expect((await announce(50)) - before).toBeLessThan(2_000_000)
})

test('files leave room on the disk for the rest of the server', async () => {
  const files = createFileStore({ ...memoryVault(), spareBytes: async () => 10 })
  await files.takeLoose()()
  expect(() => files.mustHaveRoom(11)).toThrow('no space left')
  const upload = { channelId: LOBBY, isWanted: () => true }
  const arriving = (size: number) => Readable.from([Buffer.alloc(size)])
  await files.write({ ...upload, path: '/first', size: 6 }, arriving(6))
  await expect(files.write({ ...upload, path: '/second', size: 6 }, arriving(6))).rejects.toThrow(
    'no space left',
  )
})

test('a kill leaves nothing of a file that has been replaced or deleted', async () => {
  const marks = new Set<string>()
  const files = createFileStore({
    ...memoryVault(),
    kept: { contents: [], loose: [] },
    loosen: async (id) => void marks.add(await delay(20, id)),
    settle: async (id) => void marks.delete(id),
  })
  const upload = { channelId: LOBBY, path: '/letter', isWanted: () => true }
  const put = (size: number) => files.write({ ...upload, size }, Readable.from([Buffer.alloc(size)]))
  const letter = () => files.find(LOBBY, '/letter')!

  await put(1)
  const settleFirst = files.takeLoose()
  const first = letter().contentId
  void put(2)
  await vi.waitFor(() => expect(letter().size).toBe(2), 5000)
  await files.whenMarked()
  await settleFirst()
  expect(marks).toContain(first)

  await files.takeLoose()()
  const second = letter().contentId
  expect(marks).not.toContain(second)
  void files.remove(LOBBY, '/letter')
  await files.whenMarked()
  expect(marks).toContain(second)
})

test('strangers from one address get a quarter of the room, whoever they say they are', async () => {
  const { clients } = await serverWith(['Ada', 'Eve', 'Mallory'])
  const [ada, eve, mallory] = clients
  const film = Buffer.alloc(9_000_000)
  const announced = await startUpload(mallory, 'second', film.length)
  await send(await startUpload(eve, 'first', film.length), film)
  await expect(send(announced, film)).rejects.toThrow()
  await expect(startUpload(mallory, 'second', film.length)).rejects.toThrow('2057')
  await send(await startUpload(ada, 'second', film.length), film)
  await ada.ask('ftdeletefile', { cid: LOBBY, path: '/', name: 'first' })
  await send(await startUpload(mallory, 'third', film.length), film)
})

test.each([
  { way: 'upload', of: 'server' },
  { way: 'upload', of: 'group' },
  { way: 'download', of: 'server' },
  { way: 'download', of: 'group' },
])('the $way quota of the $of holds for the month', async ({ way, of }) => {
  const { clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  const half = Buffer.alloc(600_000)
  await send(await startUpload(ada, 'half', half.length), half)
  const permsid = `i_ft_quota_mb_${way}_per_client`
  if (of === 'server') await ada.ask('serveredit', { [`virtualserver_${way}_quota`]: 1 })
  else await ada.ask('servergroupaddperm', { sgid: 3, permsid, permvalue: 1 })
  await eve.ask('whoami')
  const move = async () => {
    if (way === 'download') await download(eve, 'half')
    else await send(await startUpload(eve, 'own', half.length), half)
  }
  await move()
  await expect(move()).rejects.toThrow('2056')
})

test('long names cannot fill the list of files', () => {
  const files = createFileStore(memoryVault())
  for (let number = 0; number < 1999; number += 1) files.addFolder(LOBBY, longPath(`${number}`))
  expect(() => files.addFolder(LOBBY, longPath('2000'))).toThrow('no space left')
  files.addFolder(LOBBY, '/short')
  expect(() => files.rename(LOBBY, '/short', longPath('2000'))).toThrow('no space left')
  files.rename(LOBBY, longPath('0'), '/shorter')
  files.rename(LOBBY, '/short', longPath('2000'))
})

test.each([
  {
    how: 'from many addresses',
    fill(files: FileStore) {
      for (let number = 0; ; number += 1)
        files.addFolder(LOBBY, longPath(`${number}`), `10.0.0.${number % 20}`)
    },
  },
  {
    how: 'by moving folders',
    fill(files: FileStore) {
      files.addFolder(LOBBY, '/a', '10.0.0.1')
      for (let number = 0; number < 600; number += 1) files.addFolder(LOBBY, `/a/${number}`, '10.0.0.1')
      files.rename(LOBBY, '/a', longPath('b'), '10.0.0.1')
    },
  },
])('strangers leave room for the files of members, $how', ({ fill }) => {
  const files = createFileStore(memoryVault())
  expect(() => fill(files)).toThrow('your share')
  for (let number = 0; number < 400; number += 1) files.addFolder(LOBBY, longPath(`Ada ${number}`), 'Ada')
})

test('folders and files can be made, renamed and deleted, by those who may', async () => {
  const { clients } = await serverWith(['Ada', 'Bob'])
  const [ada, bob] = clients
  await bob.ask('ftcreatedir', { cid: LOBBY, dirname: '/pictures' })
  await expect(bob.ask('ftcreatedir', { cid: LOBBY, dirname: '/' })).rejects.toThrow('2051')
  await expect(startUpload(bob, '', 0)).rejects.toThrow('2051')
  await send(await startUpload(bob, 'cat.png', 3, { path: '/pictures' }), Buffer.from('cat'))
  const rename = { cid: LOBBY, oldname: '/pictures', newname: '/photos' }
  await expect(bob.ask('ftrenamefile', rename)).rejects.toThrow('2568')
  await ada.ask('ftrenamefile', rename)
  expect(await listed(ada, '/photos')).toEqual(['cat.png 3'])
  await expect(listed(ada, '/pictures')).rejects.toThrow('2051')

  // A folder that moves takes everything along, and nobody could name what lies deeper than this.
  let deep = ''
  for (let level = 0; level < 18; level += 1) {
    deep += '/x'
    await ada.ask('ftcreatedir', { cid: LOBBY, dirname: deep })
  }
  const move = (newname: string) => ada.ask('ftrenamefile', { cid: LOBBY, oldname: '/photos', newname })
  await expect(move(`${deep}/x/photos`)).rejects.toThrow('2051')
  await ada.ask('ftcreatedir', { cid: LOBBY, dirname: `${deep}/x` })
  await expect(move(`${deep}/x/photos`)).rejects.toThrow('1541')
  await move(`${deep}/photos`)
  await ada.ask('ftrenamefile', { cid: LOBBY, oldname: `${deep}/photos`, newname: '/photos' })
  await ada.ask('ftdeletefile', { cid: LOBBY, path: '/', name: 'photos' })
  await expect(download(ada, 'cat.png', { path: '/photos' })).rejects.toThrow('2051')
})

test('what somebody has uploaded makes way for nobody else who may not delete it', async () => {
  const { clients } = await serverWith(['Ada', 'Bert', 'Eve'])
  const [ada, bert, eve] = clients
  const put = async (client: TestClient, name: string, text: string) =>
    send(await startUpload(client, name, text.length), Buffer.from(text))
  await put(bert, 'song', 'old')
  await expect(put(eve, 'song', 'evil')).rejects.toThrow('2058')
  await put(bert, 'song', 'new')
  expect(String(await download(eve, 'song'))).toBe('new')
  await put(ada, 'song', 'best')

  // Both begin while there is none.
  const start = await startUpload(eve, 'film', 4)
  await put(bert, 'film', 'mine')
  await expect(send(start, Buffer.from('evil'))).rejects.toThrow('ECONNRESET')
  expect(String(await download(eve, 'film'))).toBe('mine')
})

test.each([
  { when: 'has left', does: 'appears', end: (_: TestClient, eve: TestClient) => eve.leave() },
  {
    when: 'is banned',
    does: 'is dropped',
    end: (ada: TestClient, { id }: TestClient) => ada.ask('banclient', { clid: id }),
  },
  {
    when: 'shares an address with somebody banned',
    does: 'appears',
    end: (ada: TestClient) => ada.ask('banadd', { ip: '127.0.0.1' }),
  },
])('an upload $does whose sender $when meanwhile', async ({ does, end }) => {
  const { clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  const start = await startUpload(eve, 'letter', 5)
  await end(ada, eve)
  await eve.ended
  const sent = send(start, Buffer.from('hello'))
  if (does === 'appears') await sent
  else await expect(sent).rejects.toThrow('ECONNRESET')
  expect(await listed(ada)).toEqual(does === 'appears' ? ['letter 5'] : [])
})

test('the avatar of somebody goes when the server forgets them, and no other does', async () => {
  const { clients } = await serverWith(['Ada', 'Bert', 'Eve'])
  const [ada, bert, eve] = clients
  const special = { cid: 0, path: '' }
  for (const client of clients)
    await send(await startUpload(client, '/avatar', 4, special), Buffer.from('face'))
  const cldbid = await databaseIdOf(eve)
  const avatar = await avatarOf(eve)
  await eve.leave()
  await ada.hears('notifyclientleftview')
  expect(String(await download(ada, avatar, special))).toBe('face')
  await ada.ask('clientdbdelete', { cldbid })
  await expect(download(ada, avatar, special)).rejects.toThrow('2051')
  expect(String(await download(ada, await avatarOf(bert), special))).toBe('face')
})

test('a name shows all that there is of it', async () => {
  const { clients } = await serverWith(['Ada'])
  const [ada] = clients
  await ada.ask('ftcreatedir', { cid: LOBBY, dirname: '/می\u200Cروم\u202E/' })
  await send(await startUpload(ada, 'song\u202E3pm.exe', 1), Buffer.from('x'))
  await ada.ask('ftrenamefile', { cid: LOBBY, oldname: '/song3pm.exe', newname: '/\u2066a.exe' })
  // Beside "café", programs would not show it.
  await send(await startUpload(ada, ' cafe\u0301 ', 1), Buffer.from('x'))
  expect((await listed(ada)).sort()).toEqual(['a.exe 1', 'caf\u00e9 1', 'می\u200Cروم 0'])
  for (const name of ['\u2066..', ' ']) await expect(startUpload(ada, name, 1)).rejects.toThrow('2051')
})

test('a killed server has the files that were saved, and nothing else', async () => {
  const folder = await temporaryFolder()
  const identity = newIdentity()
  const killed = await startKillableServer(folder)
  const ada = await connectTestClient(killed.port, 'Ada', { identity })
  const put = async (name: string, text: string, row = {}) =>
    send(await startUpload(ada, name, text.length, row), Buffer.from(text))
  await put('letter', 'old')
  await put('list', 'milk')
  await ada.ask('channelcreate', { channel_name: 'Tent' })
  const tent = (await ada.ask('channellist')).find(({ channel_name }) => channel_name === 'Tent')!
  await put('map', 'north', { cid: tent.cid })
  await ada.ask('ftdeletefile', { cid: LOBBY, path: '/', name: 'list' })
  await put('letter', 'newest')
  await whenSaved(folder, '"size":6')
  const { port, ftkey } = await startUpload(ada, 'film', 1000)
  const half = connect({ port: Number(port), host: '127.0.0.1' }).on('error', () => {})
  half.write(`${ftkey}half of it`)
  await soon(async () => expect((await readdir(join(folder, 'files'))).length).toBeGreaterThan(2))
  await killed.kill()

  const server = await startVoiceServer({ folder })
  const back = await connectTestClient(server.port, 'Ada', { identity })
  expect(await listed(back)).toEqual(['letter 6'])
  expect(String(await download(back, 'letter'))).toBe('newest')
  await server.close()
  expect(await readdir(join(folder, 'files'))).toHaveLength(1)
})

test('no start without the right folder or database loses a file', async () => {
  const folder = await temporaryFolder()
  const [files, database, other] = ['files', 'server.db', 'other'].map((name) => join(folder, name))
  const start = async () => {
    const log = vi.fn()
    const server = await startVoiceServer({ folder, log })
    const ada = await connectTestClient(server.port, 'Ada')
    return { server, ada, log }
  }
  const first = await start()
  await first.server.close()
  await copyFile(database!, `${database}-older`)
  const second = await start()
  await send(await startUpload(second.ada, 'letter', 5), Buffer.from('hello'))
  await second.server.close()

  await rename(database!, other!)
  await rename(`${database}-older`, database!)
  const older = await start()
  await older.server.close()
  expect(older.log).toHaveBeenCalledWith(expect.stringContaining('in no list: 1'))
  await rename(other!, database!)

  await rename(files!, other!)
  const without = await start()
  await without.server.close()
  expect(without.log).toHaveBeenCalledWith(expect.stringContaining(`missing in ${files}: 1`))
  await rm(files!, { recursive: true })
  await rename(other!, files!)

  const last = await start()
  expect(String(await download(last.ada, 'letter'))).toBe('hello')
  await last.server.close()
  expect(last.log).not.toHaveBeenCalled()
})

test.each([
  { whose: 'the server', limit: { virtualserver_max_upload_total_bandwidth: 100_000 } },
  { whose: 'a person', permsid: 'i_ft_max_bandwidth_upload' },
])('a file goes no faster than $whose allows', async ({ limit, permsid }) => {
  const { clients } = await serverWith(['Ada', 'Bert'])
  const [ada, bert] = clients
  if (limit) await ada.ask('serveredit', limit)
  if (permsid) await ada.ask('servergroupaddperm', { sgid: 3, permsid, permvalue: 100_000 })
  const since = performance.now()
  await send(await startUpload(bert, 'song', 50_000), Buffer.alloc(50_000))
  expect(performance.now() - since).toBeGreaterThan(450)
})

test('a slow file never stands still for long: clients would give it up', async () => {
  const { clients } = await serverWith(['Ada'])
  const [ada] = clients
  await send(await startUpload(ada, 'song', 50_000), Buffer.alloc(50_000))
  await ada.ask('serveredit', { virtualserver_max_download_total_bandwidth: 5_000 })
  const since = performance.now()
  const { port, ftkey } = (await ada.ask('ftinitdownload', { cid: LOBBY, path: '/', name: 'song' })).at(-1)!
  const socket = connect({ port: Number(port), host: '127.0.0.1' })
  socket.write(ftkey!)
  await once(socket, 'data')
  socket.destroy()
  expect(performance.now() - since).toBeLessThan(8_000)
})

test('whoever closes their side takes up nothing of the limits, and gets no more of the file', async () => {
  const { clients } = await serverWith(['Ada'])
  const [ada] = clients
  await send(await startUpload(ada, 'song', 50_000), Buffer.alloc(50_000))
  await ada.ask('serveredit', { virtualserver_max_download_total_bandwidth: 500_000 })
  const { port, ftkey } = (await ada.ask('ftinitdownload', { cid: LOBBY, path: '/', name: 'song' })).at(-1)!
  const socket = connect({ port: Number(port), host: '127.0.0.1', allowHalfOpen: true })
  socket.end(ftkey!)
  expect(await socket.toArray()).toEqual([])
})

test('files stay with those who may have them', async () => {
  const { server, clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  const [cellar] = server.scene.addChannels([{ name: 'Cellar' }])
  await ada.ask('channeledit', { cid: cellar!, channel_password: 'secret' })
  await send(await startUpload(ada, 'plan', 4, { cid: cellar! }), Buffer.from('plan'))
  await expect(download(eve, 'plan', { cid: cellar! })).rejects.toThrow('781')
  expect(String(await download(eve, 'plan', { cid: cellar!, cpw: 'secret' }))).toBe('plan')
  for (const path of ['/../', '/..', '..'])
    await expect(download(eve, 'plan', { path })).rejects.toThrow('2051')
  for (const cid of [0, 99]) await expect(listed(eve, '/avatars', cid)).rejects.toThrow(/2051|5300/)
})

test('icons and avatars go by their own names', async () => {
  const { clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  const special = { cid: 0, path: '' }
  await expect(startUpload(eve, '/icon_4000', 4, special)).rejects.toThrow('2568')
  await send(await startUpload(ada, '/icon_4000', 4, special), Buffer.from('icon'))
  expect(await listed(eve, '/icons', 0)).toEqual(['icon_4000 4'])

  await send(await startUpload(eve, '/avatar', 4, special), Buffer.from('face'))
  const avatar = await avatarOf(eve)
  expect(String(await download(ada, avatar, special))).toBe('face')

  // In a channel they are names like any other.
  await send(await startUpload(ada, '/icon_4000', 5, { path: '' }), Buffer.from('other'))
  expect(await listed(ada)).toEqual(['icon_4000 5'])
  expect(String(await download(eve, '/icon_4000', special))).toBe('icon')
  await eve.ask('ftdeletefile', { ...special, name: '/avatar_' })
  await expect(download(ada, avatar, special)).rejects.toThrow('2051')
})

test('what somebody has uploaded and downloaded this month can be seen', async () => {
  const { clients } = await serverWith(['Ada', 'Bert'])
  const [ada, bert] = clients
  await send(await startUpload(bert, 'letter', 5), Buffer.from('hello'))
  for (const _ of 'twice') await download(bert, 'letter')
  await ada.ask('getconnectioninfo', { clid: bert.id })
  expect(ada.heard.filter(({ name }) => name === 'notifyclientupdated').at(-1)!.rows).toMatchObject([
    { clid: `${bert.id}`, client_month_bytes_uploaded: '5', client_month_bytes_downloaded: '25' },
  ])
  expect((await ada.ask('serverrequestconnectioninfo')).at(-1)).toMatchObject({
    connection_filetransfer_bytes_received_total: '5',
    connection_filetransfer_bytes_sent_total: '25',
  })
})
