import type { AddressInfo } from 'node:net'
import { createServer } from 'node:tls'
import { encodeCommand } from '@brondal/voice-link/command-text.ts'
import { ENCRYPTION, SHARED_WORD } from '@brondal/voice-link/encryption.ts'
import { openLink } from '@brondal/voice-link/link.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { connectTestClient, newIdentity } from '../testing/test-client.ts'
import { serverWith } from '../testing/test-server.ts'
import { securityLevel } from './identity.ts'

const PASSWORD = 'open sesame'
const PASSWORD_HASHED = 'W8r/fyL/UzygmbNAjq2HbA67qac='

test.each([
  {
    when: 'the password is wrong',
    init: { client_server_password: 'guess' },
    answer: '1028 invalid server password',
  },
  { when: 'the server is full', maxClients: 0, answer: '1027 server maxclient reached' },
])('nobody gets in when $when', async ({ init, maxClients, answer }) => {
  const { server } = await serverWith([], { password: PASSWORD, maxClients })
  const attempt = connectTestClient(server.port, 'Eve', {
    init: { client_server_password: PASSWORD, ...init },
  })
  await expect(attempt).rejects.toThrow(answer)
})

test('the password opens the door typed and hashed', async () => {
  const { server } = await serverWith([], { password: PASSWORD })
  for (const client_server_password of [PASSWORD, PASSWORD_HASHED]) {
    await connectTestClient(server.port, 'Ada', { init: { client_server_password } })
  }
})

test('after ten wrong passwords the right one has to wait, but not that of a member', async () => {
  const owner = newIdentity()
  const { server } = await serverWith([], { password: PASSWORD })
  const enter = (client_server_password: string, identity = newIdentity()) =>
    connectTestClient(server.port, 'Eve', { identity, init: { client_server_password } })
  await enter(PASSWORD, owner)
  for (let count = 0; count < 10; count += 1) await expect(enter(`guess ${count}`)).rejects.toThrow('1028')
  await expect(enter(PASSWORD)).rejects.toThrow('524')
  await enter(PASSWORD, owner)
})

test('the password of a channel is not for guessing either', async () => {
  const { server, clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  const [cid] = server.scene.addChannels([{ name: 'Den' }]) as [number]
  await ada.ask('channeledit', { cid, channel_password: PASSWORD })
  const join = (cpw: string) => eve.ask('clientmove', { clid: eve.id, cid, cpw })
  for (let count = 0; count < 10; count += 1) await expect(join(`guess ${count}`)).rejects.toThrow('781')
  await expect(join(PASSWORD)).rejects.toThrow('524')
})

test('only those who were let in are remembered, and thousands of strangers push out nobody who comes back', async () => {
  const { server } = await serverWith([], { password: PASSWORD })
  const bob = newIdentity()
  const enter = (identity = newIdentity(), client_server_password = PASSWORD) =>
    connectTestClient(server.port, 'Bob', { identity, init: { client_server_password } })
  const ada = await enter()
  await expect(enter(newIdentity(), 'guess')).rejects.toThrow('1028')
  for (const description of ['', 'Gardener']) {
    const { id, ask, leave } = await enter(bob)
    expect((await ask('whoami'))[0]).toMatchObject({ client_database_id: '2' })
    await ada.ask('clientedit', { clid: id, client_description: description })
    await leave()
  }
  for (let count = 0; count < 10_100; count += 1) {
    const [id] = server.scene.addClients([{ nickname: `Stranger ${count}` }]) as [number]
    server.scene.removeClient(id)
  }
  const back = await enter(bob)
  expect((await back.ask('clientinfo', { clid: back.id }))[0]).toMatchObject({
    client_description: 'Gardener',
  })
})

test('one identity has eight places, and one address leaves some to others', async () => {
  const { server } = await serverWith([], { maxClients: 20 })
  const owner = newIdentity()
  for (let count = 0; count < 8; count += 1) await connectTestClient(server.port, 'Ada', { identity: owner })
  await expect(connectTestClient(server.port, 'Ada', { identity: owner })).rejects.toThrow('521')
  for (let count = 0; count < 8; count += 1) await connectTestClient(server.port, 'Eve')
  await expect(connectTestClient(server.port, 'Eve')).rejects.toThrow(/^521 .* ip$/)
})

test('an identity has to have cost some work', async () => {
  const { server } = await serverWith([])
  const identity = newIdentity()
  while (securityLevel(identity.publicKeyText, String(identity.keyOffset)) >= 8) identity.keyOffset += 1
  await expect(connectTestClient(server.port, 'Eve', { identity })).rejects.toThrow('519 could not validate')
})

test.each([
  {
    who: 'who wants more work than anybody can do',
    setting: 'needed_identity_security_level',
    to: 60,
    answer: '519',
  },
  { who: 'who finds all places taken', setting: 'maxclients', to: 1, answer: '1027' },
])('an administrator $who is not locked out', async ({ setting, to, answer }) => {
  const { server } = await serverWith([])
  const identity = newIdentity()
  const ada = await connectTestClient(server.port, 'Ada', { identity })
  await ada.ask('serveredit', { [`virtualserver_${setting}`]: to })
  await expect(connectTestClient(server.port, 'Eve')).rejects.toThrow(answer)
  await connectTestClient(server.port, 'Ada', { identity })
})

test('a name is enough for nobody else: the key has to fit', async () => {
  const { server } = await serverWith(['Ada'])
  const { publicKeyText } = newIdentity()
  const thief = { ...newIdentity(), publicKeyText }
  await expect(connectTestClient(server.port, 'Ada', { identity: thief })).rejects.toThrow('4099')
})

test('who is banned stays out, by key and not by name, until the ban is over', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const { server, clients } = await serverWith(['Ada'])
  const identity = newIdentity()
  const eve = await connectTestClient(server.port, 'Eve', { identity })
  await clients[0].ask('banclient', { clid: eve.id, time: 60, banreason: 'spam' })

  expect((await eve.hears('notifyclientleftview'))[0]).toMatchObject({
    clid: `${eve.id}`,
    reasonid: '6',
    reasonmsg: 'spam',
  })
  await eve.ended
  await expect(connectTestClient(server.port, 'Mallory', { identity })).rejects.toThrow(
    '3329 you are banned ban expires in 60 seconds: spam',
  )
  await connectTestClient(server.port, 'Eve')
  vi.setSystemTime(Date.now() + 60_000)
  await connectTestClient(server.port, 'Eve', { identity })
})

test.each([
  { command: 'banclient', whom: 'clid' },
  { command: 'banclient', whom: 'uid' },
  { command: 'banadd', whom: 'uid' },
  { command: 'banadd', whom: 'name' },
])('$command by $whom says that somebody ignores bans', async ({ command, whom }) => {
  const { clients } = await serverWith(['Ada', 'Bert'])
  const [ada, bert] = clients
  const [{ client_database_id: cldbid, client_unique_identifier: uid } = {}] = await bert.ask('whoami')
  await ada.ask('clientaddperm', { cldbid: cldbid!, permsid: 'b_client_ignore_bans', permvalue: 1 })
  const names: Record<string, string | number> = { clid: bert.id, uid: uid!, name: 'bert' }
  await expect(ada.ask(command, { [whom]: names[whom]!, time: 60 })).rejects.toThrow('3332')
  await expect(ada.ask('banlist')).rejects.toThrow('1281')
})

test('the first identity becomes administrator, later only the privilege key makes one', async () => {
  const { server, clients } = await serverWith(['Ada', 'Bob'])
  const [ada, bob] = clients
  // They may be the same person.
  const isTold = clients.map(({ heard }) => JSON.stringify(heard).includes('another identity'))
  expect(isTold).toEqual([false, true])
  await ada.ask('serveredit', { virtualserver_name: 'Home' })
  await expect(bob.ask('serveredit', { virtualserver_name: 'Den' })).rejects.toThrow('2568')
  await expect(bob.ask('tokenuse', { token: 'guess' })).rejects.toThrow('3840')
  await bob.ask('tokenuse', { token: server.privilegeKey })
  await bob.ask('serveredit', { virtualserver_name: 'Den' })
  expect((await ada.hears('notifyserveredited'))[0]).toMatchObject({ virtualserver_name: 'Home' })
  await expect(ada.ask('tokenuse', { token: server.privilegeKey })).rejects.toThrow('3840')
})

test('a server cannot borrow an identity by passing on the challenge of another', async () => {
  const listener = createServer({ ...ENCRYPTION, pskCallback: () => SHARED_WORD }, (socket) => {
    const command = () =>
      link.sendCommand(
        encodeCommand('handshakeidentityproof', [{ message: 'challenge.from+another/server=' }]),
      )
    const link = openLink(socket, { command, voice() {}, whisper() {}, closed() {} }, () => 10_000)
  })
  await new Promise<void>((resolve) => listener.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => void listener.close())
  const attempt = connectTestClient((listener.address() as AddressInfo).port, 'Ada')
  await expect(attempt).rejects.toThrow('disconnected')
})
