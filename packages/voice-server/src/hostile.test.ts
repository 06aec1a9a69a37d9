import { once } from 'node:events'
import { type AddressInfo, connect as connectPlainly, createServer, type Socket } from 'node:net'
import { connect as connectSecurely, type TLSSocket } from 'node:tls'
import { soon } from '@brondal/shared/testing/soon.ts'
import { ENCRYPTION, SHARED_WORD } from '@brondal/voice-link/encryption.ts'
import { Frame, frame } from '@brondal/voice-link/link.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { connectTestClient, databaseIdOf, newIdentity } from './testing/test-client.ts'
import { serverWith } from './testing/test-server.ts'

function connectRaw(port: number, localAddress = '127.0.0.1'): Promise<TLSSocket> {
  const psk = { psk: SHARED_WORD, identity: '' }
  const options = {
    ...ENCRYPTION,
    host: '127.0.0.1',
    localAddress,
    port,
    pskCallback: () => psk,
    checkServerIdentity: () => undefined,
  }
  return new Promise((resolve, reject) => {
    const socket = connectSecurely(options, () => resolve(socket))
    socket.on('error', reject)
  })
}
const command = (line: string) => frame(Frame.command, line)

test.each([
  { what: 'an unknown frame', sent: [frame(99, 'x')] },
  { what: 'a frame too long to be honest', sent: [Buffer.from([Frame.command, 0xff, 0xff, 0xff])] },
  { what: 'thousands of commands at once', sent: Array(5000).fill(command('clientlist')) },
  { what: 'a login without an identity', sent: [command('clientinit client_nickname=Eve')] },
  { what: 'a login line of several rows', sent: [command('handshakebegin |')] },
  { what: 'a login line of a thousand words', sent: [command(`handshakebegin ${'a '.repeat(1000)}`)] },
  { what: 'a login line of 17 KB', sent: [command(`handshakebegin data=${'a'.repeat(17 * 1024)}`)] },
  { what: 'pings without end', sent: Array(1000).fill(frame(Frame.ping)) },
])(
  'the server hangs up on $what',
  async ({ sent }) => {
    const { server } = await serverWith([])
    const socket = await connectRaw(server.port)
    const closed = new Promise((resolve) => socket.once('close', resolve))
    socket.resume()
    socket.write(Buffer.concat(sent))
    await closed
  },
  // It would hang up after half a minute in any case.
  25_000,
)

test('a crowd that only connects keeps nobody out, and pushes out its own', async () => {
  const { server, clients } = await serverWith(['Ada'])
  const stranger = await connectRaw(server.port, '127.0.0.2')
  const left = vi.fn()
  stranger.on('close', left)
  for (const port of [server.port, server.filePort]) {
    const crowd = Array.from({ length: 520 }, () => connectPlainly(port, '127.0.0.1').on('error', () => {}))
    onTestFinished(() => crowd.forEach((socket) => void socket.destroy()))
    await Promise.all(crowd.map((socket) => once(socket, 'connect')))
  }
  await connectTestClient(server.port, 'Bob')
  const [start] = await clients[0].ask('ftinitupload', { cid: 2, path: '/', name: 'empty', size: 0 })
  const upload = connectPlainly(Number(start!.port), '127.0.0.1')
  upload.end(start!.ftkey!)
  expect(await upload.toArray()).toEqual([])
  expect(left).not.toHaveBeenCalled()
})

test('thousands who connect from several addresses and say nothing keep no newcomer out', async () => {
  const { server } = await serverWith([])
  const crowd: Socket[] = []
  onTestFinished(() => crowd.forEach((socket) => void socket.destroy()))
  const connectMore = () => {
    for (let count = 0; count < 9; count += 1) {
      const localAddress = `127.0.0.${2 + (crowd.length % 6)}`
      const place = { port: server.port, host: '127.0.0.1', localAddress }
      crowd.push(connectPlainly(place).on('error', () => {}))
    }
  }
  while (crowd.length < 540) connectMore()
  await Promise.all(crowd.slice(-100).map((socket) => once(socket, 'connect')))
  const growing = setInterval(connectMore, 10)
  onTestFinished(() => clearInterval(growing))
  await connectTestClient(server.port, 'Bob')
})

test('a stranger who comes and goes without end is not always let in', async () => {
  const { server, clients } = await serverWith(['Ada'])
  const [ada] = clients
  let visits = 0
  const comeAndGo = async () => {
    // On a busy machine they come more slowly, and more of them are let in.
    for (; visits < 200; visits += 1) await (await connectTestClient(server.port, 'Eve')).leave()
  }
  await expect(comeAndGo()).rejects.toThrow('524')
  await ada.ask('whoami')
  expect(ada.heard.filter(({ name }) => name === 'notifyclientleftview')).toHaveLength(visits)
})

test('nonsense leaves the server as it was', async () => {
  const { server, clients } = await serverWith(['Ada'])
  connectPlainly(server.port, '127.0.0.1')
    .on('error', () => {})
    .write('GET / HTTP/1.1\r\n\r\n')
  connectPlainly(server.filePort, '127.0.0.1')
    .on('error', () => {})
    .end('not a key')
  const stranger = await connectRaw(server.port)
  const nonsense = [
    '',
    '|||',
    '__proto__ __proto__=1',
    'handshakebegin authentication_method=1 publicKey=MAA=',
    '\\',
  ]
  for (const line of nonsense) stranger.write(command(line))
  stranger.destroy()

  const eve = await connectTestClient(server.port, 'Eve')
  const ids = ['', '-1', 'NaN', '1e9', '99999999999999999999', 'constructor']
  for (const name of [
    'constructor',
    '__proto__',
    'clientmove',
    'channelmove',
    'channelinfo',
    'ftinitupload',
  ]) {
    for (const id of ids)
      await expect(eve.ask(name, { clid: id, cid: id, size: id, name: id })).rejects.toThrow(/^\d+/)
  }
  for (const bytes of [0, 1, 3, 5000]) {
    eve.connection.send_voice_data(new Uint8Array(bytes), 4, false)
    eve.connection.send_voice_data(new Uint8Array(bytes), 4, true)
  }
  expect(await clients[0].ask('clientlist')).toHaveLength(2)
})

test('a flood is refused, then banned; an administrator may be quick', async () => {
  const { server, clients } = await serverWith(['Ada'])
  await Promise.all(Array.from({ length: 200 }, () => clients[0].ask('whoami')))

  const identity = newIdentity()
  const eve = await connectTestClient(server.port, 'Eve', { identity })
  const answers = await Promise.allSettled(Array.from({ length: 200 }, () => eve.ask('whoami')))
  const reasons = answers.map((answer) => (answer.status === 'rejected' ? answer.reason.message : 'ok'))
  expect([...new Set(reasons)]).toEqual(['ok', '524 client is flooding', 'disconnected'])
  await expect(connectTestClient(server.port, 'Eve', { identity })).rejects.toThrow(
    /3331 flood ban ban expires in \d+ seconds/,
  )
})

test.each([
  { what: 'tells how good their line is', command: 'setconnectioninfo', isBanned: false },
  { what: 'opens cameras', command: 'broadcastvideojoin', isBanned: false },
  { what: 'tells where a film is', command: 'plugincmd', isBanned: false },
  { what: 'clicks on one after the other', command: 'clientinfo', isBanned: false },
  { what: 'loads avatars', command: 'ftinitdownload', isBanned: false },
  { what: 'pokes', command: 'clientpoke', isBanned: true },
  { what: 'writes', command: 'sendtextmessage', isBanned: true },
])('whoever $what without end is refused, and banned for it: $isBanned', async ({ command, isBanned }) => {
  const { clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  const answers = await Promise.allSettled(Array.from({ length: 400 }, () => eve.ask(command)))
  const reasons = answers.map((answer) => (answer.status === 'rejected' ? answer.reason.message : 'ok'))
  expect(reasons).toContain('524 client is flooding')
  expect(reasons.includes('disconnected')).toBe(isBanned)
  // What programs do leaves people as much as ever.
  if (!isBanned) await Promise.all(Array.from({ length: 40 }, () => eve.ask('whoami')))
  expect(await ada.ask('clientlist')).toHaveLength(isBanned ? 1 : 2)
})

test('however often others ask for somebody’s connection, their program has to answer once, and later reports count', async () => {
  const { clients } = await serverWith(['Ada', 'Bob'])
  const [ada, bob] = clients
  const loss = 'connection_server2client_packetloss_keepalive'
  const ask = () => ada.ask('getconnectioninfo', { clid: bob.id })
  await Promise.all(Array.from({ length: 20 }, ask))
  for (const share of ['0.1', '0.2']) {
    await bob.ask('setconnectioninfo', { [loss]: share })
    expect((await ask())[0]).toMatchObject({ [loss]: share })
  }
  expect(bob.heard.filter(({ name }) => name === 'notifyconnectioninforequest')).toHaveLength(1)
})

test.each([
  { zero: 'tick_reduce', answers: ['ok'] },
  { zero: 'needed_command_block', answers: ['ok'] },
  { zero: 'needed_ip_block', answers: ['ok', '524 client is flooding'] },
])('0 for antiflood_points_$zero switches it off', async ({ zero, answers }) => {
  const { clients } = await serverWith(['Ada', 'Bert'])
  const [ada, bert] = clients
  await ada.ask('serveredit', { [`virtualserver_antiflood_points_${zero}`]: 0 })
  const ask = () =>
    bert.ask('whoami').then(
      () => 'ok',
      ({ message }) => message,
    )
  expect([...new Set(await Promise.all(Array.from({ length: 200 }, ask)))]).toEqual(answers)
})

test('a long line costs its sender as much as many short ones', async () => {
  const { clients } = await serverWith(['Ada', 'Eve'])
  const long = () => clients[1].ask('whoami', { padding: 'x'.repeat(200_000) })
  await long()
  await expect(long()).rejects.toThrow('524 client is flooding')
  await clients[1].ask('whoami')
})

test('long texts for everybody go one after the other, and short ones in between', async () => {
  const { clients } = await serverWith(['Ada', 'Bob', 'Eve'])
  const [, bob, eve] = clients
  let pasted = 0
  const paste = async () => {
    await eve.ask('sendtextmessage', { targetmode: 2, target: 0, msg: 'x'.repeat(8000) })
    pasted += 1
  }
  const pasting = Promise.all(Array.from({ length: 8 }, paste))
  await soon(() => expect(pasted).toBeGreaterThan(0))
  await bob.ask('sendtextmessage', { targetmode: 2, target: 0, msg: 'hi' })
  expect(pasted).toBeLessThan(8)
  await pasting
})

test('a goodbye without end throws nobody else out', async () => {
  const { clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  eve.connection.send_command('clientdisconnect', [{ reasonmsg: 'x'.repeat(200_000) }], [])
  const [left] = await ada.hears('notifyclientleftview')
  expect(left).toMatchObject({ clid: `${eve.id}`, reasonmsg: 'x'.repeat(255) })
})

test('a channel that is named again and again is told of once', async () => {
  const { server, clients } = await serverWith(['Ada'])
  const [cid] = server.scene.addChannels([{ name: 'Attic' }]) as [number]
  server.scene.addClients([{ nickname: 'Bob', channelId: cid }])
  const [ada] = clients
  ada.connection.send_command('channelsubscribe', Array(1000).fill({ cid }), [])
  await ada.ask('whoami')
  const seen = ada.heard.filter(({ name }) => name === 'notifycliententerview').flatMap(({ rows }) => rows)
  expect(seen.map(({ client_nickname }) => client_nickname)).toEqual(['Ada', 'Bob'])
})

test('who asks for much and reads nothing does not fill the memory', async () => {
  const { server, clients } = await serverWith(['Ada'], { maxClients: 2000 })
  server.scene.addClients(Array.from({ length: 1000 }, (_, number) => ({ nickname: `Guest ${number}` })))
  const way = await openStoppableWay(server.port)
  const eve = await connectTestClient(way.port, 'Eve')

  way.stopReading()
  const before = process.memoryUsage().arrayBuffers
  for (let count = 0; count < 40; count += 1) eve.ask('clientlist').catch(() => {})
  for (let count = 0; count < 20; count += 1) await clients[0].ask('whoami')
  expect(process.memoryUsage().arrayBuffers - before).toBeLessThan(6_000_000)
})

/** A way to the server on which everything from there can come to a halt. */
async function openStoppableWay(port: number) {
  const toServer = connectPlainly(port, '127.0.0.1').on('error', () => {})
  const listener = createServer((socket) =>
    socket
      .on('error', () => {})
      .pipe(toServer)
      .pipe(socket),
  )
  await new Promise<void>((resolve) => listener.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => {
    toServer.destroy()
    listener.close()
  })
  return { port: (listener.address() as AddressInfo).port, stopReading: () => toServer.unpipe().pause() }
}

test('48 people behind one address join, write and talk; what they do together leaves the server to the others', async () => {
  const { server, clients } = await serverWith(['Ada', 'Bob'], { maxClients: 100 })
  const [ada, bob] = clients
  await ada.ask('servergroupaddclient', { sgid: 2, cldbid: await databaseIdOf(bob) })
  const pupils = await Promise.all(
    Array.from({ length: 48 }, (_, at) => connectTestClient(server.port, `Pupil ${at}`)),
  )
  for (const word of ['good', 'morning', 'Ada']) {
    await Promise.all(pupils.map((pupil) => pupil.ask('sendtextmessage', { targetmode: 2, msg: word })))
  }
  await soon(() => {
    for (const pupil of pupils) pupil.connection.send_voice_data(Buffer.from('hello'), 4, false)
    expect(new Set(ada.voices.map(({ clientId }) => clientId)).size).toBe(48)
  })
  const createChannels = () =>
    Promise.allSettled(
      pupils.map((pupil) => pupil.ask('channelcreate', { channel_name: `of ${pupil.id}, ${Math.random()}` })),
    )
  expect(new Set((await createChannels()).map(({ status }) => status))).toEqual(new Set(['fulfilled']))

  for (let count = 0; count < 4; count += 1) await createChannels()
  expect((await ada.ask('channellist')).length).toBeLessThan(48 * 3)
  await bob.ask('channelcreate', { channel_name: 'Den' })
})
