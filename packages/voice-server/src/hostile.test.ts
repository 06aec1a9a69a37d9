import { type AddressInfo, connect as connectPlainly, createServer } from 'node:net'
import { connect as connectSecurely, type TLSSocket } from 'node:tls'
import { expect, onTestFinished, test } from 'vitest'
import { ENCRYPTION, SHARED_WORD } from './link/encryption.ts'
import { Frame, frame } from './link/link.ts'
import { connectTestClient, newIdentity } from './testing/test-client.ts'
import { serverWith } from './testing/test-server.ts'

function connectRaw(port: number): Promise<TLSSocket> {
  const psk = { psk: SHARED_WORD, identity: '' }
  const options = {
    ...ENCRYPTION,
    host: '127.0.0.1',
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
])('the server hangs up on $what', async ({ sent }) => {
  const { server } = await serverWith([])
  const socket = await connectRaw(server.port)
  const closed = new Promise((resolve) => socket.once('close', resolve))
  socket.resume()
  socket.write(Buffer.concat(sent))
  await closed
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
